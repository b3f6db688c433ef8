import QtQuick
import Brindlark.Ui

/// Content that scrolls by the wheel and the bars. The caller gives `contentHeight`, and `contentWidth` if it is wide.
Flickable {
    id: area

    /// Scrolls no further than it takes to show `item`, which lies in the content.
    function reveal(item: Item) {
        const top = item.mapToItem(contentItem, 0, 0).y;
        contentY = Math.min(Math.max(contentY, top + item.height - height), top);
    }

    function revealIfTabbedTo(item) {
        if (item?.focusReason !== Qt.TabFocusReason && item?.focusReason !== Qt.BacktabFocusReason)
            return;
        let around = item.parent;
        while (around && around !== contentItem)
            around = around.parent;
        // An editor that is higher than the area shows its cursor by itself.
        if (around && item.height <= height)
            reveal(item);
    }

    clip: true
    interactive: false
    boundsBehavior: Flickable.StopAtBounds
    ThinScrollBar.vertical: ThinScrollBar {}
    ThinScrollBar.horizontal: ThinScrollBar {}
    Window.onActiveFocusItemChanged: revealIfTabbedTo(Window.activeFocusItem)

    WheelScroll {
        view: area
    }
    WheelScroll {
        view: area
        orientation: Qt.Horizontal
    }
}
