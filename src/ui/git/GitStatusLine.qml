import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The foot of the Git panel: what has failed, why nothing can be done, or what has been done.
Item {
    id: line

    required property GitPanelState git

    readonly property bool hasFailed: git.failure !== ""

    // Four lines, as git needs to refuse a switch or pull over changes that are not committed.
    implicitHeight: hasFailed ? 64 : status.implicitHeight
    visible: hasFailed || status.title !== ""

    GitFailure {
        anchors.fill: parent
        visible: line.hasFailed
        text: line.git.failure
    }
    IconLabel {
        id: status
        objectName: "gitStatus"
        width: parent.width
        visible: !line.hasFailed
        title: line.git.isTurnRunning ? "Finish or stop the running task before updating Git."
            : line.git.busy ? "" : line.git.status || line.git.note
        color: Look.subtle
        Accessible.role: Accessible.StaticText
        Accessible.name: title
    }
}
