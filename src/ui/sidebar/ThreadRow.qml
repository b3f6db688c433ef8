pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// A chat in the sidebar. Its title shimmers while it is being answered, and a hand shows while that waits for the user.
SidebarItem {
    id: row

    /// Its id.
    required property var chat
    required property url folder
    required property bool pinned

    readonly property bool isCurrent: String(chat) === String(workspace.chats.shown.currentID)
        && !workspace.window.showingAutomations
    readonly property bool isWorking: String(chat) === String(workspace.turn.workingID)
    readonly property bool isWaiting: isWorking && workspace.approvals.state.hasPending
    readonly property color ground: isCurrent ? Look.selected
        : isAttended ? Qt.tint(Look.sidebar, Look.hover) : Look.sidebar

    signal selected()

    objectName: "chat " + title
    implicitHeight: 31
    mainButton: button
    menu: PopupMenu {
        ChatActions {
            workspace: row.workspace
            chat: row.chat
            folder: row.folder
            pinned: row.pinned
        }
    }

    Box {
        x: row.inset
        width: row.width - 2 * row.inset
        height: row.height
        visible: row.isCurrent || row.isAttended
        radius: 9
        color: row.ground
    }
    BaseButton {
        id: button
        x: row.inset
        width: more.x - x
        height: row.height
        leftPadding: row.pinned ? 8 : 32
        rightPadding: hand.width
        radius: 9
        title: row.title
        focusPolicy: row.tabPolicy
        Accessible.selected: row.isCurrent
        Accessible.description: row.isWaiting ? "Waiting for approval" : row.isWorking ? "Working" : ""
        onClicked: row.selected()

        contentItem: FadingTitle {
            name: working.active ? "" : row.title
            font: Look.sidebarFont
            color: Look.sidebarText
            ground: row.ground

            Lazy {
                id: working
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width
                active: row.isWorking && !row.isWaiting
                sourceComponent: WorkingText {
                    objectName: "chatWorking"
                    title: row.title.replace(/\s+/g, " ")
                    font: Look.sidebarFont
                    Accessible.ignored: true
                }
            }
        }
    }
    Lazy {
        id: hand
        anchors.right: more.left
        anchors.verticalCenter: parent.verticalCenter
        active: row.isWaiting
        sourceComponent: Icon {
            objectName: "chatWaiting"
            name: "hand"
            color: Look.accent
        }
    }
    Lazy {
        id: more
        x: row.width - row.inset - 6 - width
        anchors.verticalCenter: parent.verticalCenter
        active: row.isAttended
        sourceComponent: Glyph {
            objectName: "chatActions"
            implicitWidth: 26
            implicitHeight: 25
            title: "Chat actions"
            iconName: "moreHorizontal"
            focusPolicy: row.tabPolicy
            Accessible.role: Accessible.ButtonMenu
            onClicked: row.openMenuBelow(this)
        }
    }
}
