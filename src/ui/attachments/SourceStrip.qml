pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// The attachments of one message as a row of chips. Each row of its model is a SourceRow.
ListView {
    id: strip

    /// For the message that is being written.
    property bool removable: false

    readonly property real inset: 4

    signal opened(index: int)
    signal removed(source: var)

    function showLast() {
        forceLayout();
        positionViewAtEnd();
        sideways.scrollBy(inset);
    }

    implicitHeight: Math.max(0, ...Array.from(contentItem.children).map(place => place.implicitHeight)) + 2 * inset
    orientation: ListView.Horizontal
    spacing: Look.gap
    leftMargin: inset
    rightMargin: inset
    clip: true
    currentIndex: -1
    // All chips are made, so that the height is known and Tab reaches each. There are six at most.
    displayMarginBeginning: 2000
    displayMarginEnd: 2000
    // It has no scroll bar, and so may be dragged.
    interactive: contentWidth + 2 * inset > width
    boundsBehavior: Flickable.StopAtBounds
    Accessible.role: Accessible.List
    Accessible.name: "Attachments"
    delegate: Place {}
    add: Transition {
        Glide {
            property: "scale"
            from: 0.94
            to: 1
        }
        Glide {
            property: "opacity"
            from: 0
            to: 1
        }
    }
    remove: Transition {
        Glide {
            property: "scale"
            to: 0.94
        }
        Glide {
            property: "opacity"
            to: 0
        }
    }
    displaced: Transition {
        Glide {
            property: "x"
        }
        // It interrupts the entrance of a chip.
        Glide {
            properties: "scale, opacity"
            to: 1
        }
    }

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
    }
    // Later, when a new chip has its size and several changes are one.
    Timer {
        id: following
        interval: 0
        onTriggered: strip.showLast()
    }
    Connections {
        target: strip.removable ? strip.model : null

        function onRowsInserted() {
            following.restart();
        }
        function onRowsRemoved(parent, first: int) {
            if (first === strip.model.rowCount())
                following.restart();
        }
    }

    component Glide: Ease {
        duration: Look.fadeTime
    }
    component Place: Item {
        id: place

        required property int index
        required property var source

        width: chip.width
        height: strip.height
        implicitHeight: chip.height
        // While it fades out.
        enabled: index >= 0

        SourceChip {
            id: chip
            y: Math.round((place.height - height) / 2)
            item: place.source
            removable: strip.removable
            onOpened: strip.opened(place.index)
            onRemoved: strip.removed(place.source.id)
            onTabbedTo: strip.positionViewAtIndex(place.index, ListView.Contain)
        }
    }
}
