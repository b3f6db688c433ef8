pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The pinned chats, and the projects with their chats.
SidebarList {
    id: list

    required property Workspace workspace

    readonly property SidebarRows listing: workspace.projects.sidebar
    /// The row of this chat is under the pointer, and must stay there.
    property string clickedChat
    property bool animates: false
    /// Before the first layout the height is less than nothing, and the list can't be placed.
    readonly property bool isLaidOut: height > 0

    function showCurrentChat() {
        const chat = workspace.chats.shown.currentID;
        const wasClicked = clickedChat === String(chat);
        clickedChat = "";
        const row = listing.rowOf(chat);
        if (row < 0)
            return;
        currentIndex = row;
        if (wasClicked || !isLaidOut)
            return;
        // Rows that are on their way would arrive at their places of before the jump.
        animates = false;
        positionViewAtIndex(row, ListView.Center);
        // Rather than to cut off the first row.
        const first = itemAtIndex(0);
        if (first && first.y + first.height > contentY)
            positionViewAtBeginning();
    }

    objectName: "chatList"
    model: listing.rows
    spacing: 1
    Accessible.name: "Chats and projects"
    onRowReached: ((currentItem as Lazy).item as SidebarItem).takeFocus()

    delegate: Lazy {
        id: slot

        required property var model
        required property string kind

        readonly property Component chat: ThreadRow {
            workspace: list.workspace
            chat: slot.model.id
            title: slot.model.title
            folder: slot.model.folder
            pinned: slot.model.pinned
            isTabStop: slot.ListView.isCurrentItem
            onSelected: {
                list.clickedChat = String(chat);
                list.workspace.chats.select(chat);
            }
        }
        readonly property Component project: ProjectRow {
            workspace: list.workspace
            title: slot.model.title
            folder: slot.model.folder
            path: slot.model.path
            hasChats: slot.model.hasChats
            collapsed: slot.model.collapsed
            isTabStop: slot.ListView.isCurrentItem
        }
        readonly property Component heading: SidebarHeading {
            workspace: list.workspace
            title: slot.model.title
            leadsProjects: slot.kind === "projectsHeading"
            isTabStop: slot.ListView.isCurrentItem
        }

        width: list.width
        // Its focus ring reaches over its neighbours.
        z: ListView.isCurrentItem ? 2 : 1
        sourceComponent: kind === "chat" ? chat : kind === "project" ? project : heading
    }
    add: Transition {
        enabled: list.animates

        Ease { property: "opacity"; from: 0; to: 1; duration: 200 }
    }
    displaced: Transition {
        enabled: list.animates

        Ease { property: "y"; duration: 200 }
        // It may have interrupted the one above.
        Ease { property: "opacity"; to: 1; duration: 200 }
    }

    Timer {
        interval: 0
        running: list.isLaidOut
        onTriggered: list.showCurrentChat()
    }
    Connections {
        target: list.listing

        function onAboutToChange(foldsOrPins: bool) {
            list.animates = foldsOrPins && !Motion.reduced;
        }

        function onCurrentChatChanged() {
            list.showCurrentChat();
        }
    }
    EdgeFade {
        parent: list
        width: list.width - 10
        height: Math.max(Math.min(list.contentY - list.originY, 22), 0)
    }
    EdgeFade {
        parent: list
        anchors.bottom: parent.bottom
        width: list.width - 10
        height: Math.max(Math.min(list.originY + list.contentHeight - list.contentY - list.height, 32), 0)
        rotation: 180
    }

    component EdgeFade: Rectangle {
        gradient: Gradient {
            GradientStop { position: 0; color: Look.sidebar }
            GradientStop { position: 1; color: Look.faded(Look.sidebar, 0) }
        }
    }
}
