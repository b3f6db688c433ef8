pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// The attachments of one message as a row of chips. Each row of its model is a SourceRow.
ListView {
    id: strip

    /// For the message that is being written.
    property bool removable: false

    /// Around each chip, where its remove button sticks out.
    readonly property real inset: 4
    /// The newest chip stays in sight while the chips get their final widths, until the user scrolls.
    property bool followsLast: false

    signal opened(index: int)
    signal removed(source: var)

    function showLast() {
        followsLast = true;
        following.restart();
    }

    implicitHeight: Math.max(0, ...Array.from(contentItem.children).map(place => place.implicitHeight)) + 2 * inset
    orientation: ListView.Horizontal
    clip: true
    currentIndex: -1
    // All chips are made, so that the height is known and Tab reaches each. There are six at most.
    displayMarginBeginning: 2000
    displayMarginEnd: 2000
    // It has no scroll bar, and so may be dragged.
    interactive: contentWidth > width
    boundsBehavior: Flickable.StopAtBounds
    Accessible.role: Accessible.List
    Accessible.name: "Attachments"
    onContentWidthChanged: if (followsLast) following.restart()
    onMovementStarted: followsLast = false
    delegate: Place {}

    // A mouse has no wheel for the sides. In the transcript the wheel belongs to the chat.
    WheelHandler {
        parent: strip
        target: null
        enabled: strip.removable && strip.interactive
        onWheel: event => sideways.scrollBy(-event.angleDelta.y * 0.6)
    }
    WheelScroll {
        id: sideways
        view: strip
        orientation: Qt.Horizontal
        onScrolled: strip.followsLast = false
    }
    // Later, because the view may be in the middle of its layout.
    Timer {
        id: following
        interval: 0
        onTriggered: if (strip.followsLast) strip.positionViewAtEnd()
    }
    Connections {
        target: strip.removable ? strip.model : null

        function onRowsInserted() {
            strip.showLast();
        }
        function onRowsRemoved(parent, first: int) {
            if (first === strip.model.rowCount())
                strip.showLast();
        }
    }

    // It moves by itself. During the view's own transitions, chips that get their final width would overlap.
    component Place: Item {
        id: place

        required property int index
        required property var source
        /// 0 before it has come and after it has gone.
        property real presence: 1

        width: Math.round((chip.width + 2 * strip.inset) * (index < 0 ? presence : 1))
        height: strip.height
        implicitHeight: chip.height
        enabled: index >= 0
        ListView.onAdd: entrance.start()
        ListView.onRemove: {
            place.ListView.delayRemove = true;
            entrance.stop();
            leaving.start();
        }

        SourceChip {
            id: chip
            x: strip.inset
            y: Math.round((place.height - height) / 2)
            opacity: place.presence
            scale: 0.94 + 0.06 * place.presence
            item: place.source
            removable: strip.removable
            onOpened: strip.opened(place.index)
            onRemoved: strip.removed(place.source.id)
            onTabbedTo: strip.positionViewAtIndex(place.index, ListView.Contain)
        }
        FadeIn {
            id: entrance
            target: place
            property: "presence"
            duration: Look.fadeTime
        }
        Ease {
            id: leaving
            target: place
            property: "presence"
            to: 0
            duration: Look.fadeTime
            onFinished: place.ListView.delayRemove = false
        }
    }
}
