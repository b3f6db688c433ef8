pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The path of the selected file as its `title`, and the menu of all files that pass the filter.
ResponseButton {
    id: button

    required property ChangesTabState changes
    /// The most that it may be wide.
    required property real room

    readonly property int nameStart: path.elidedText.lastIndexOf("/") + 1

    objectName: "jumpToFile"
    padding: 4
    tip: title
    Accessible.role: Accessible.ButtonMenu
    onClicked: menu.openBelow(button)

    contentItem: RowLayout {
        spacing: 6

        ProjectFileIcon {
            Layout.preferredWidth: 16
            file: button.title
        }
        Row {
            PlainText {
                text: path.elidedText.slice(0, button.nameStart)
                color: Look.subtle
            }
            PlainText {
                text: path.elidedText.slice(button.nameStart)
            }
        }
        Icon {
            name: "arrowDown01"
            size: 11
        }
    }

    TextMetrics {
        id: path
        font: button.font
        text: button.title
        elide: Text.ElideMiddle
        // Less the paddings, the icons and the gaps.
        elideWidth: Math.max(button.room - 49, 1)
    }
    MenuArea {
        id: menu

        PopupMenu {
            MenuGroup {
                visible: button.changes.tab.review.query !== ""

                MenuRow {
                    objectName: "clearFromMenu"
                    title: "Clear file filter"
                    onTriggered: button.changes.tab.review.query = ""
                }
                MenuDivider {}
            }
            MenuList {
                titles: Array.from(button.changes.matchNames)
                tickedIndex: button.changes.matchIndex
                onChosen: index => button.changes.selectMatch(index)
            }
        }
    }
}
