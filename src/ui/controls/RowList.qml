import QtQuick
import Brindlark.Ui

/// A list that scrolls by the wheel and the bar, and is not dragged with the mouse.
ListView {
    id: list

    /// For the arrow keys. Goes on from the current row while none has the focus.
    function stepFocus(by: int) {
        const focused = activeFocus ? indexAt(width / 2, Window.activeFocusItem.mapToItem(contentItem, 0, 1).y) : currentIndex;
        if (focused + by < 0 || focused + by >= count)
            return;
        positionViewAtIndex(focused + by, ListView.Contain);
        const row = itemAtIndex(focused + by);
        (row.activeFocusOnTab ? row : row.nextItemInFocusChain()).forceActiveFocus(Qt.TabFocusReason);
    }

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
