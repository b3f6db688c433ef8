import QtQuick
import Brindlark.Ui

/// A list in the sidebar. Tab stops at one row, the list's current one, and the arrow keys lead to the others.
RowList {
    /// The row of `currentItem` is to take the focus.
    signal rowReached()

    function focusRow(row: int) {
        if (count === 0 || !enabled)
            return;
        currentIndex = Math.max(Math.min(row, count - 1), 0);
        positionViewAtIndex(currentIndex, ListView.Contain);
        rowReached();
    }

    // Nothing is flicked here, so rows made ahead would only be thrown away by the next jump.
    cacheBuffer: 0
    highlightFollowsCurrentItem: false
    Keys.onUpPressed: focusRow(currentIndex - 1)
    Keys.onDownPressed: focusRow(currentIndex + 1)
    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_Home || event.key === Qt.Key_End;
        if (event.accepted)
            focusRow(event.key === Qt.Key_Home ? 0 : count - 1);
    }
    onActiveFocusChanged: if (activeFocus) positionViewAtIndex(currentIndex, ListView.Contain)
}
