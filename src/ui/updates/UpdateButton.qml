import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Installs the update that is ready. Without one it is hidden.
Glyph {
    required property AppUpdates updates

    objectName: "updateButton"
    visible: updates.ready
    enabled: updates.canRestartForUpdate
    implicitWidth: 36
    implicitHeight: 36
    radius: 18
    iconName: "arrowUpCircleFill"
    // Its disc is 21 wide.
    size: 24
    color: Look.primaryButton
    opacity: enabled ? 1 : Look.disabledOpacity
    title: "Restart to update"
    tip: enabled ? title : "Finish your current task before restarting"
    onClicked: updates.performAction()
}
