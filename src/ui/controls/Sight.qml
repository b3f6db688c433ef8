import QtQuick

/// Tells whether the item in which it stands can be seen, for work that nobody needs otherwise.
Item {
    // Qt tells no binding that a window's own `visible` has changed by closing it.
    readonly property bool isOnScreen: visible && Window.visibility !== Window.Hidden
        && Window.visibility !== Window.Minimized
}
