import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The middle of the Git panel for a folder without a repository.
Item {
    id: view

    required property GitPanelState git

    Column {
        anchors.centerIn: parent
        width: parent.width
        spacing: 15

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "gitBranch"
            size: 30
            color: Look.subtle
        }
        PlainText {
            anchors.horizontalCenter: parent.horizontalCenter
            text: "Start tracking changes in this folder"
            font: Look.brandFont
            Accessible.role: Accessible.Heading
            Accessible.name: text
        }
        SelectableText {
            width: parent.width
            text: view.git.folder
            color: Look.subtle
            horizontalAlignment: Text.AlignHCenter
        }
        GitButton {
            anchors.horizontalCenter: parent.horizontalCenter
            enabled: view.git.canAct
            prominent: true
            title: "Initialize repository"
            onClicked: view.git.initialize()
        }
    }
}
