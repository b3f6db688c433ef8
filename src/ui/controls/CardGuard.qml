import QtQuick

/// Lies over something that comes and goes by itself, such as a card, and takes the clicks that can't be meant for it:
/// those that come sooner than anybody can react to it, and after `start()` the second half of a double click.
MouseArea {
    readonly property bool isCardUnseen: reaction.running
    readonly property bool isGuarding: moment.running

    function noteNewCard() {
        reaction.restart();
    }

    function start() {
        moment.restart();
    }

    objectName: "cardGuard"
    visible: isGuarding || isCardUnseen
    z: 1

    Timer {
        id: reaction
        interval: 250
    }
    Timer {
        id: moment
        interval: Application.styleHints.mouseDoubleClickInterval
    }
}
