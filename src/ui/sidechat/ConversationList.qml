pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The saved conversations of the general chat, below a search field while that is open.
Item {
    id: view

    required property Workspace workspace

    readonly property SideChatSession session: workspace.sideChats.chatSession
    readonly property ConversationRows conversations: workspace.sideChats.conversations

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
                onTextChanged: {
                    view.conversations.find(text);
                    list.positionViewAtBeginning();
                }
                Keys.onEscapePressed: {
                    view.session.requestFocus();
                    view.conversations.closeSearch();
                }
                Keys.onDownPressed: list.focusRow(0)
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
    SidebarList {
        id: list
        objectName: "conversations"
        y: Math.ceil(head.height) + 6
        width: view.width
        height: view.height - y
        enabled: !view.session.pending
        model: view.conversations.results
        spacing: 2
        Accessible.name: "Recents"
        onRowReached: (currentItem as SidebarItem).takeFocus()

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
