import QtQuick

/// Takes the clicks for a moment after `start()`. Where a click puts something else under the pointer, such as the next
/// card, the second half of a double click must not press that unread.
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
