import QtQuick

/// Takes the clicks for a moment after `start()`. The next card appears where the answered one was, and the second half
/// of a double click must not answer it unread.
MouseArea {
    readonly property bool isGuarding: moment.running

    function start() {
        moment.restart();
    }

    objectName: "secondClickGuard"
    visible: isGuarding
    z: 1

    Timer {
        id: moment
        interval: Application.styleHints.mouseDoubleClickInterval
    }
}
