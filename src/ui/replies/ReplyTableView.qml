pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A table of a reply. It fills the width, and scrolls sideways when it needs more: also by Shift with the wheel, and by
/// the arrow keys after a click or Tab.
Item {
    id: table

    required property replyPiece piece

    readonly property real hiddenWidth: Math.max(cells.implicitWidth - width, 0)

    signal linkActivated(url link)

    function scrollBy(distance: real) {
        area.contentX = Math.round(Math.max(Math.min(area.contentX + distance, hiddenWidth), 0));
    }

    // The scroll bar would touch the last row.
    implicitHeight: cells.implicitHeight + (hiddenWidth > 0 ? 4 : 0)
    activeFocusOnTab: hiddenWidth > 0 || activeFocus
    Accessible.role: Accessible.Grouping
    Accessible.name: "Table"
    Keys.onLeftPressed: scrollBy(-40)
    Keys.onRightPressed: scrollBy(40)
    onHiddenWidthChanged: scrollBy(0)

    ScrollArea {
        id: area
        objectName: "tableArea"
        anchors.fill: parent
        contentWidth: cells.implicitWidth

        MessageText {
            id: cells
            content: table.piece
            room: table.width
            onLinkActivated: link => table.linkActivated(link)
        }
    }
    // What is cut off fades, so that nobody takes it for the end.
    Repeater {
        model: 2

        Rectangle {
            id: edge

            required property int index

            x: index * (table.width - width)
            width: 28
            height: cells.implicitHeight
            visible: index === 0 ? area.contentX > 0 : area.contentX < table.hiddenWidth
            gradient: Gradient {
                orientation: Gradient.Horizontal

                GradientStop { position: 1 - edge.index; color: Look.faded(Look.canvas, 0) }
                GradientStop { position: edge.index; color: Look.canvas }
            }
        }
    }
    WheelHandler {
        enabled: table.hiddenWidth > 0
        acceptedDevices: PointerDevice.Mouse | PointerDevice.TouchPad
        acceptedModifiers: Qt.ShiftModifier
        onWheel: event => table.scrollBy(-(event.pixelDelta.y || event.angleDelta.y * 0.6))
    }
    FocusRing {
        anchors.leftMargin: -4
        anchors.rightMargin: -4
        visible: table.activeFocus
    }
}
