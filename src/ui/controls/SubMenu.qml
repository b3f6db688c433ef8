import QtQuick
import QtQuick.Templates as T
import Brindlark.Ui

/// A row of a menu that opens the rows within it as a menu beside it.
MenuRow {
    id: row

    default property alias rows: nested.rows

    mark: "arrowRight01"
    closesMenu: false
    isLit: activeFocus || nested.visible
    onTriggered: {
        nested.open();
        if (!hovered)
            nested.step(1);
    }
    Keys.onRightPressed: triggered()

    data: [
        // Once for each visit of the pointer, or Escape could never close the nested menu.
        Timer {
            interval: 150
            running: row.hovered && row.enabled
            onTriggered: nested.open()
        },
        // Not at once: on its way to the nested menu the pointer may cross another row.
        Timer {
            interval: 200
            running: nested.visible && !nested.activeFocus && !row.hovered && Popups.top === nested
            onTriggered: nested.close()
        },
        PopupMenu {
            id: nested

            property real rowLeft: 0
            readonly property bool fitsRight: rowLeft + row.width + width + margins < row.Window.width

            parent: row
            x: fitsRight ? row.width + 2 : -width - 2
            y: -topPadding
            isNested: true
            modal: false
            closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutsideParent
            onAboutToShow: rowLeft = row.mapToItem(null, 0, 0).x
        }
    ]
}
