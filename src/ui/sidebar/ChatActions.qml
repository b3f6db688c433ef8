import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The rows of a menu for what can be done with a chat.
MenuGroup {
    id: actions

    required property Workspace workspace
    /// Its id.
    required property var chat
    required property bool pinned
    /// Left out where the menu has rows for the folder already.
    property url folder

    MenuRow {
        objectName: "pinChat"
        title: actions.pinned ? "Unpin" : "Pin"
        iconName: actions.pinned ? "pinOff" : "pin"
        onTriggered: actions.workspace.chats.pin(actions.chat)
    }
    MenuRow {
        objectName: "renameChat"
        title: "Rename…"
        iconName: "pencilEdit01"
        onTriggered: actions.workspace.chats.startRename(actions.chat)
    }
    MenuRow {
        visible: Desktop.path(actions.folder) !== ""
        title: "Show in file manager"
        iconName: "folder01"
        onTriggered: Desktop.reveal(actions.folder)
    }
    MenuDivider {}
    MenuRow {
        objectName: "deleteChat"
        enabled: !actions.workspace.turn.isRunning
        title: "Delete chat…"
        iconName: "delete02"
        destructive: true
        onTriggered: actions.workspace.chats.startDelete(actions.chat)
    }
}
