import QtQuick

/// The strip at the top of the window, by which it is moved and maximised. Its children lie above the grip.
Item {
    id: line

    /// From the window's top edge to the middle of everything in the line.
    readonly property int titleCenter: 23

    height: 2 * titleCenter

    MouseArea {
        id: grip

        property point pressedAt

        anchors.fill: parent
        // What has scrolled beneath the line must not notice the pointer.
        hoverEnabled: true
        cursorShape: Qt.ArrowCursor
        onPressed: mouse => pressedAt = Qt.point(mouse.x, mouse.y)
        onPositionChanged: mouse => {
            // The hand trembles a little in a double click.
            if (!pressed || Math.hypot(mouse.x - pressedAt.x, mouse.y - pressedAt.y) < 3)
                return;
            line.Window.window.startSystemMove();
            // The release goes to the window manager. Still pressed, we would begin another move with the next motion, and
            // take the next click anywhere. Hiding ends the press; a MouseArea's own `enabled` does not.
            visible = false;
            visible = true;
        }
        onDoubleClicked: line.Window.window.visibility =
            line.Window.visibility === Window.Windowed ? Window.Maximized : Window.Windowed
    }
}
