import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Installs the update that is ready, and turns until the program restarts. Without an update it is hidden.
Glyph {
    id: button

    required property AppUpdates updates

    objectName: "updateButton"
    visible: updates.ready || updates.installing
    enabled: updates.ready && updates.canRestartForUpdate
    implicitWidth: 36
    implicitHeight: 36
    radius: 18
    iconName: updates.installing ? "" : "arrowUpCircleFill"
    // Its disc is 21 wide.
    size: 24
    color: Look.primaryButton
    opacity: enabled || updates.installing ? 1 : Look.disabledOpacity
    title: updates.installing ? updates.menuTitle : "Restart to update"
    tip: enabled || updates.installing ? title : "Finish your current task before restarting"
    onClicked: updates.performAction()

    Lazy {
        anchors.centerIn: parent
        active: button.updates.installing
        sourceComponent: Spinner {
            size: 18
            color: Look.primaryButton
        }
    }
}
