import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The rows of a chat in a list that follows its end, and scrolls by the wheel, the bar and the keys.
Item {
    id: view

    required property ChatRows rows
    /// Its items have the property `gap`: the room above their content.
    property alias delegate: list.delegate
    property alias topMargin: list.topMargin
    property alias bottomMargin: list.bottomMargin
    property alias transcript: reading.transcript
    property alias headerHeight: reading.headerHeight
    property alias openingRow: reading.openingRow
    readonly property alias reading: reading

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
        clip: true
        interactive: false
        boundsBehavior: Flickable.StopAtBounds
        currentIndex: -1
        // The rows of the cache are made in the background, and outlive a switch of the chat.
        cacheBuffer: 0
        // Tab needs a row beyond each edge. The bar leaps by screens, and would only throw them away.
        displayMarginBeginning: bar.pressed ? 0 : 120
        displayMarginEnd: displayMarginBeginning
        model: view.rows.model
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
        rows: view.rows
        isHeld: bar.pressed
    }
    // A selection goes on while the pointer is held above or below the list.
    Timer {
        readonly property PaintedMessage message: list.activeFocus ? list.Window.activeFocusItem as PaintedMessage : null
        readonly property real place: message?.isDragged ? view.mapFromItem(null, message.pointer).y : 0
        readonly property real overshoot: Math.min(place, 0) + Math.max(place - view.height, 0)

        interval: 16
        repeat: true
        running: overshoot !== 0
        onTriggered: {
            // Not beyond the message: out of sight it would lose the selection.
            const above = Math.min(view.mapFromItem(message, 0, 0).y, 0);
            const below = Math.max(view.mapFromItem(message, 0, message.height).y - view.height, 0);
            reading.scrollBy(Math.max(Math.min(overshoot / 3, below), above));
            message.followPointer();
        }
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
}
