pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The chat, which is its child, and beside it the pane with the tabs. It decides how they share the width.
Item {
    id: split

    required property Workspace workspace
    default property alias chat: chatColumn.data

    readonly property RightPane pane: workspace.pane
    readonly property bool isOpen: pane.isShown
    readonly property bool compactComposer: isOpen && chatWidth < roomy

    readonly property int least: 323
    readonly property int roomy: 460
    readonly property real limit: Math.max(width - 391, least)
    /// What the user has chosen. 0 for the default.
    property real preferred: 0
    readonly property real ownWidth: preferred || Math.min(Math.max(Math.round(width * 0.254), least), roomy)
    /// Beside the open pane, once all has come to rest.
    readonly property real chatWidth: pane.expandedBrowser ? least : Math.min(ownWidth, limit)

    /// From 0 to 1 as the pane slides in. It has its final width all the way, so that a page is laid out once.
    property real share: 0
    /// How far the line still is from `chatWidth` after the pane was expanded or restored.
    property real lag: 0
    readonly property real paneWidth: Math.max(width - Math.round(chatWidth + lag), 0)

    function resizeChat(wanted: real) {
        preferred = Math.min(Math.max(Math.round(wanted), least), limit);
        pane.expandedBrowser = false;
    }

    function toggleExpanded() {
        const former = chatWidth;
        const shown = chatWidth + lag;
        if (former === least && ownWidth <= least)
            preferred = Math.min(limit, roomy);
        pane.expandedBrowser = former > least;
        catchUp.from = shown - chatWidth;
        lag = catchUp.from;
        catchUp.restart();
    }

    function settle() {
        slide.stop();
        share = isOpen ? 1 : 0;
    }

    clip: true
    onIsOpenChanged: {
        slide.to = isOpen ? 1 : 0;
        slide.restart();
        // The stored state is no change that the user should see.
        if (workspace.library.isLoading)
            settle();
    }
    Component.onCompleted: settle()
    Keys.onEscapePressed: event => {
        event.accepted = pane.changesOpen;
        pane.changesOpen = false;
    }

    data: [
        Ease {
            id: slide
            target: split
            property: "share"
        },
        Ease {
            id: catchUp
            target: split
            property: "lag"
            to: 0
        },
        Connections {
            target: split.workspace.chats

            function onOpened() {
                split.settle();
            }
        },
        Item {
            id: chatColumn
            objectName: "chatSide"
            width: paneArea.x
            height: split.height
        },
        Lazy {
            id: paneArea
            x: split.width - Math.round(split.share * width)
            width: split.paneWidth
            height: split.height
            active: split.isOpen || split.share > 0
            // On its way out it must not keep the focus.
            enabled: split.isOpen
            sourceComponent: PaneArea {
                workspace: split.workspace
                isLineLit: handle.hovered || handle.dragging
            }
        },
        SplitHandle {
            id: handle

            /// The chat's width when the drag began. 0 outside a drag.
            property real dragStart: 0

            objectName: "chatDivider"
            x: paneArea.x - 4
            height: split.height
            visible: split.isOpen
            title: "Chat width"
            Accessible.description: `${Math.trunc(split.chatWidth)} points`
            onResized: distance => {
                dragStart = dragStart || split.chatWidth;
                split.resizeChat(dragStart + distance);
            }
            onFinished: dragStart = 0
            onVisibleChanged: dragStart = 0
            onStepped: direction => split.resizeChat(split.chatWidth + 30 * direction)
            onReset: {
                split.preferred = 0;
                split.pane.expandedBrowser = false;
            }
        },
        WindowActions {
            x: split.width - width
            workspace: split.workspace
            expanded: split.chatWidth === split.least
            onResizeRequested: split.toggleExpanded()
        }
    ]
}
