pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The left column of the window: the program's name, the ways to begin something, and the list of chats.
Item {
    id: sidebar

    required property Workspace workspace

    readonly property bool inCode: workspace.window.mode === WindowState.Mode.code

    onInCodeChanged: if (inCode) workspace.composer.requestFocus()

    Column {
        id: head
        x: 8
        y: 54
        width: parent.width - 16
        spacing: 6

        RowLayout {
            x: 7
            width: parent.width - 14
            height: 32

            PlainText {
                Layout.fillWidth: true
                text: "Brindlark"
                font: Look.brandFont
                color: Look.sidebarText
            }
            ModeSwitch {
                mode: sidebar.workspace.window.mode
                onChosen: mode => sidebar.workspace.window.mode = mode
            }
        }
        SidebarAction {
            objectName: "sidebarNewChat"
            title: "New chat"
            iconName: "pencilEdit02"
            hint: CommandKeys.newChat
            onClicked: sidebar.workspace.chats.startChat()
        }
        SidebarAction {
            objectName: "sidebarAutomations"
            visible: sidebar.inCode
            title: "Automations"
            iconName: "timeSchedule"
            isCurrent: sidebar.workspace.window.showingAutomations
            onClicked: sidebar.workspace.schedule.automations.showAutomations()
        }
    }
    Item {
        anchors.top: head.bottom
        anchors.topMargin: 6
        anchors.bottom: footer.top
        anchors.bottomMargin: 6
        width: parent.width

        Lazy {
            anchors.fill: parent
            active: sidebar.inCode
            sourceComponent: ChatList {
                workspace: sidebar.workspace
            }
        }
        Lazy {
            anchors.fill: parent
            active: !sidebar.inCode
            sourceComponent: ConversationList {
                workspace: sidebar.workspace
            }
        }
    }
    AccountFooter {
        id: footer
        objectName: "accountFooter"
        workspace: sidebar.workspace
        x: 8
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 9
        width: parent.width - 16
    }
}
