pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The totals of the changes, and the menu that chooses what they are compared against.
PillButton {
    id: button

    required property ChangesTabState changes
    required property bool showsTitle

    objectName: "comparison"
    implicitHeight: 32
    horizontalPadding: 11
    enabled: changes.hasRefs
    title: changes.comparisonTitle
    tip: "Choose comparison"
    Accessible.description: `${changes.status || totals.spoken}. ${tip}`
    Accessible.role: Accessible.ButtonMenu
    onClicked: menu.openBelow(button)

    contentItem: RowLayout {
        spacing: 6

        PlainText {
            visible: button.showsTitle
            text: button.title
        }
        Icon {
            visible: button.showsTitle && button.enabled
            name: "arrowDown01"
            size: 11
        }
        PlainText {
            visible: text !== ""
            text: button.changes.status
            color: Look.subtle
        }
        ReviewCounts {
            id: totals
            objectName: "totals"
            visible: button.changes.status === ""
            plus: button.changes.plus
            minus: button.changes.minus
        }
    }

    MenuArea {
        id: menu

        PopupMenu {
            MenuRow {
                objectName: "workingTree"
                iconName: button.changes.comparisonIndex < 0 ? "tick02" : "folder01"
                title: "Working tree"
                Accessible.selected: button.changes.comparisonIndex < 0
                onTriggered: button.changes.compareAgainst(-1)
            }
            MenuDivider {}
            MenuNote {
                title: "Compare branch against"
            }
            MenuList {
                readonly property int chosenIndex: button.changes.comparisonIndex

                titles: Array.from(button.changes.refNames)
                iconNames: titles.map((title, index) => index === chosenIndex ? "tick02" : "gitBranch")
                onChosen: index => button.changes.compareAgainst(index)
            }
        }
    }
}
