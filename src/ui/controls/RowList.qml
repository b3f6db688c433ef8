import QtQuick
import Brindlark.Ui

/// A list that scrolls by the wheel and the bar, and is not dragged with the mouse.
ListView {
    id: list

    clip: true
    interactive: false
    boundsBehavior: Flickable.StopAtBounds
    highlightMoveDuration: 0
    Accessible.role: Accessible.List
    ThinScrollBar.vertical: ThinScrollBar {}

    WheelScroll {
        view: list
    }
}
