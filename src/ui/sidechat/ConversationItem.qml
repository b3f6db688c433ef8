pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A saved conversation in the sidebar.
SidebarItem {
    id: row

    /// Its id.
    required property var conversation

    readonly property SideChatSession session: workspace.sideChats.chatSession
    readonly property bool isCurrent: String(conversation) === String(session.cacheID)

    objectName: "conversation " + title
    implicitHeight: 31
    mainButton: button
    menu: PopupMenu {
        MenuRow {
            objectName: "deleteConversation"
            title: "Delete chat…"
            destructive: true
            onTriggered: row.workspace.sideChats.startDelete(row.conversation)
        }
    }

    ResponseButton {
        id: button
        x: row.inset
        width: row.width - 2 * x
        height: row.height
        horizontalPadding: 7
        radius: row.isCurrent ? 9 : 8
        centred: false
        title: row.title
        font: Look.sidebarFont
        color: enabled ? Look.sidebarText : Look.faded(Look.sidebarText, 0.6)
        fill: row.isCurrent ? Look.selected : "transparent"
        focusPolicy: row.tabPolicy
        Accessible.selected: row.isCurrent
        onClicked: row.session.open(row.conversation)
    }
}
