import QtQuick
import Brindlark.Ui

/// Lies over a card and takes the clicks that can't be meant for it: those that come sooner than anybody can react to it,
/// and after `start()` the second half of a double click.
SecondClickGuard {
    readonly property bool isCardUnseen: reaction.running

    function noteNewCard() {
        reaction.restart();
    }

    visible: isGuarding || isCardUnseen

    Timer {
        id: reaction
        interval: 250
    }
}
