pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The lines of the chat on the screen, with the ways to move through them.
Item {
    id: view

    required property Workspace workspace
    required property real headerHeight

    /// Left and right of the rows, for the jump strip and the scroll bar.
    readonly property int margin: 18

    /// Page Up and Page Down work wherever the focus is in the column.
    function turnPage(event: KeyEvent) {
        const direction = event.key === Qt.Key_PageUp ? -1 : event.key === Qt.Key_PageDown ? 1 : 0;
        event.accepted = direction !== 0 && event.modifiers === Qt.NoModifier;
        if (event.accepted)
            reading.scrollBy(direction * Math.max(height - 48, height / 2));
    }

    ListView {
        id: list
        objectName: "transcript"
        anchors.fill: parent
        topMargin: 22
        bottomMargin: 36 + 1 + 22
        clip: true
        interactive: false
        boundsBehavior: Flickable.StopAtBounds
        currentIndex: -1
        // The rows of the cache are made in the background, and outlive a switch of the chat.
        cacheBuffer: 0
        // Tab needs a row beyond each edge. The bar leaps by screens, and would only throw them away.
        displayMarginBeginning: bar.pressed ? 0 : 120
        displayMarginEnd: displayMarginBeginning
        model: view.workspace.transcript.rows.model
        delegate: TranscriptRowView {
            width: list.width
            contentWidth: Math.min(list.width - 2 * view.margin, 738)
            workspace: view.workspace
            unfolding: runUnfolding
        }
        Accessible.role: Accessible.List
        Accessible.name: "Transcript"
        Keys.onUpPressed: reading.scrollBy(-40)
        Keys.onDownPressed: reading.scrollBy(40)

        WheelScroll {
            view: list
            onScrolled: reading.noteScroll()
        }
    }
    ReadingPosition {
        id: reading
        objectName: "readingPosition"
        list: list
        transcript: view.workspace.transcript
        headerHeight: view.headerHeight
        isHeld: bar.pressed
        openingRow: runUnfolding.running && runUnfolding.opens ? runUnfolding.row : -1
    }
    RunUnfolding {
        id: runUnfolding
        rows: view.workspace.transcript.rows
    }
    ThinScrollBar {
        id: bar
        objectName: "transcriptBar"
        anchors.right: parent.right
        // Clear of the grip that resizes the window.
        anchors.rightMargin: 2
        height: parent.height
        orientation: Qt.Vertical
        onPositionChanged: if (pressed) reading.scrollTo(position + size > 1 - 1e-6 ? 1 : position)

        // Under the pointer the bar leads, and the list follows.
        Binding on size {
            when: !bar.pressed
            value: reading.shareInSight
            restoreMode: Binding.RestoreNone
        }
        Binding on position {
            when: !bar.pressed
            value: reading.shareAbove
            restoreMode: Binding.RestoreNone
        }
    }
    JumpToLatest {
        anchors.horizontalCenter: parent.horizontalCenter
        y: parent.height - 9 - height
        isShown: reading.away
        onClicked: reading.jumpToLatest()
    }
    ConversationIndex {
        x: view.width - 2 * view.margin > 774 ? 9 : 0
        height: view.height
        prompts: view.workspace.transcript.rows.prompts
        active: reading.away ? reading.activePrompt : count - 1
        onJumpRequested: line => reading.jumpToPrompt(line, Look.time(240))
    }
}
