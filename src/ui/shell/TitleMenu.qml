pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The title of the chat on the screen, which opens what can be done with that chat and its folder.
ResponseButton {
    id: button

    required property Workspace workspace

    readonly property bool hasChat: workspace.chats.shown.hasCurrent

    objectName: "titleMenu"
    implicitHeight: 30
    horizontalPadding: 9
    title: workspace.chats.shown.conversationTitle.replace(/\s+/g, " ").trim()
    tip: title
    Accessible.role: Accessible.ButtonMenu
    onClicked: menu.openBelow(button)

    contentItem: Item {
        implicitWidth: label.implicitWidth + 7 + arrow.width

        IconLabel {
            id: label
            width: arrow.x - 7
            height: parent.height
            title: button.title
            font: Look.weighted(Look.controlFont, Font.Medium)
        }
        Icon {
            id: arrow
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            name: "arrowDown01"
            size: 10
            color: Look.subtle
        }
    }

    MenuArea {
        id: menu

        PopupMenu {
            ChatActions {
                visible: button.hasChat
                workspace: button.workspace
                chat: button.workspace.chats.shown.currentID
                pinned: button.workspace.chats.shown.currentIsPinned
            }
            MenuDivider {
                visible: button.hasChat
            }
            MenuRow {
                objectName: "changeFolder"
                visible: button.hasChat
                enabled: button.workspace.projects.opening.canMoveChat
                title: "Change chat folder…"
                onTriggered: button.workspace.projects.choice.moveChat()
            }
            MenuRow {
                objectName: "titleGit"
                visible: button.workspace.project.hasFolder
                title: "Git…"
                onTriggered: button.workspace.git.showGit()
            }
            MenuDivider {
                visible: button.workspace.project.hasFolder
            }
            ProjectLocationActions {
                visible: button.workspace.project.hasFolder
                folder: button.workspace.project.folder
            }
            MenuDivider {
                visible: button.workspace.project.hasFolder
            }
            MenuRow {
                objectName: "titleNewChat"
                title: "New chat"
                onTriggered: button.workspace.chats.startChat()
            }
        }
    }
}
