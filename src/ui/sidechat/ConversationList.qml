pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The saved conversations of the general chat, below a search field while that is open.
///
/// Tab stops at one row, the list's current one, and the arrow keys lead to the others.
Item {
    id: view

    required property Workspace workspace

    readonly property SideChatSession session: workspace.sideChats.chatSession
    readonly property ConversationRows conversations: workspace.sideChats.conversations

    function focusRow(row: int) {
        if (list.count === 0 || !list.enabled)
            return;
        list.currentIndex = Math.max(Math.min(row, list.count - 1), 0);
        list.positionViewAtIndex(list.currentIndex, ListView.Contain);
        (list.currentItem as SidebarItem).takeFocus();
    }

    objectName: "conversationList"

    Column {
        id: head
        x: 8
        width: view.width - 2 * x
        spacing: 6

        Lazy {
            width: parent.width
            active: view.conversations.chatSearch
            visible: active
            sourceComponent: LineField {
                id: field
                objectName: "conversationSearch"
                placeholderText: "Search chats"
                onTextChanged: view.conversations.find(text)
                Keys.onEscapePressed: {
                    view.session.requestFocus();
                    view.conversations.closeSearch();
                }
                Keys.onDownPressed: view.focusRow(0)
                Component.onCompleted: forceActiveFocus()

                Connections {
                    target: view.conversations

                    function onSearchOpened() {
                        field.forceActiveFocus();
                        field.selectAll();
                    }
                }
            }
        }
        PlainText {
            leftPadding: 7
            topPadding: 18
            text: "Recents"
            color: Look.subtle
            Accessible.role: Accessible.Heading
            Accessible.name: text
        }
        PlainText {
            objectName: "noConversations"
            width: parent.width
            visible: list.count === 0
            padding: 6
            leftPadding: 7
            text: view.conversations.hasAny ? "No matching chats" : "Your chats will show up here"
            color: Look.subtle
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
    }
    RowList {
        id: list
        objectName: "conversations"
        y: head.height + 6
        width: view.width
        height: view.height - y
        enabled: !view.session.pending
        model: view.conversations.results
        spacing: 2
        cacheBuffer: 0
        highlightFollowsCurrentItem: false
        Accessible.name: "Recents"
        Keys.onUpPressed: view.focusRow(currentIndex - 1)
        Keys.onDownPressed: view.focusRow(currentIndex + 1)
        Keys.onPressed: event => {
            event.accepted = event.key === Qt.Key_Home || event.key === Qt.Key_End;
            if (event.accepted)
                view.focusRow(event.key === Qt.Key_Home ? 0 : count - 1);
        }

        delegate: ConversationItem {
            required property var model

            width: list.width
            // Its focus ring reaches over its neighbours.
            z: ListView.isCurrentItem ? 2 : 1
            workspace: view.workspace
            conversation: model.id
            title: model.title
            isTabStop: ListView.isCurrentItem
        }
    }
}
