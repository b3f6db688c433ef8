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

    clip: true
    interactive: false
    boundsBehavior: Flickable.StopAtBounds
    ThinScrollBar.vertical: ThinScrollBar {}
    ThinScrollBar.horizontal: ThinScrollBar {}

    WheelScroll {
        view: area
    }
    WheelScroll {
        view: area
        orientation: Qt.Horizontal
    }
}
