pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// What the rows of both lists of sources stand on: the button with its context menu. The row gives its `contentItem`.
ResponseButton {
    id: button

    /// A ShownSource.
    required property var item

    title: item.name
    tip: item.name
    Keys.onMenuPressed: menu.openBelow(button)

    MenuArea {
        id: menu

        PopupMenu {
            MenuRow {
                objectName: "openSource"
                title: button.item.isLink ? "Open in browser tab" : "Review attachment"
                onTriggered: button.clicked()
            }
            MenuRow {
                objectName: "copySource"
                title: button.item.element ? "Copy selector" : button.item.isLink ? "Copy link" : "Copy filename"
                onTriggered: Desktop.copy(button.item.element?.selector ?? button.item.name)
            }
        }
    }
}
