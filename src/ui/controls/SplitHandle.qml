import QtQuick
import Brindlark.Ui

/// The grip on the line between two columns. The caller decides what a distance does to the widths.
Item {
    id: handle

    /// Its name for assistive technology.
    property string title
    property alias tip: tooltip.text
    readonly property bool hovered: grip.containsMouse
    readonly property bool dragging: grip.pressed && grip.isDrag

    /// While dragged: how far the pointer is to the right of where it was pressed.
    signal resized(real distance)
    /// The button was let go.
    signal finished()
    /// By a double click or Return.
    signal reset()
    /// By an arrow key or assistive technology: 1 to the right, -1 to the left.
    signal stepped(int direction)

    implicitWidth: 9
    activeFocusOnTab: true
    Accessible.role: Accessible.Splitter
    Accessible.name: title
    Accessible.onIncreaseAction: stepped(1)
    Accessible.onDecreaseAction: stepped(-1)
    Keys.onRightPressed: stepped(1)
    Keys.onLeftPressed: stepped(-1)
    Keys.onReturnPressed: reset()

    MouseArea {
        id: grip

        property bool isDrag: false
        // In the window's coordinates, because the handle moves along.
        property real start: 0

        anchors.fill: parent
        hoverEnabled: true
        preventStealing: true
        cursorShape: Qt.SplitHCursor
        onPressed: mouse => {
            isDrag = true;
            start = mapToItem(null, mouse.x, 0).x;
        }
        onDoubleClicked: {
            isDrag = false;
            handle.reset();
        }
        onPositionChanged: mouse => {
            if (handle.dragging)
                handle.resized(mapToItem(null, mouse.x, 0).x - start);
        }
        onReleased: handle.finished()
        onCanceled: handle.finished()

        Tip {
            id: tooltip
        }
    }
    Box {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 3
        height: parent.height
        visible: handle.activeFocus
        color: Look.faded(Look.accent, 0.5)
    }
}
