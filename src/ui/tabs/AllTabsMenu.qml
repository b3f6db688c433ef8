pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Every tab by its name, for a strip that is too narrow to name them.
PopupMenu {
    id: menu

    required property RightPane pane

    Repeater {
        model: menu.pane.rows.model
        delegate: MenuRow {
            required property WebTab tab
            required property string detail
            required property string kindIcon

            objectName: `goTo ${detail}`
            title: detail
            iconName: tab === menu.pane.tab ? "tick02" : kindIcon
            Accessible.selected: tab === menu.pane.tab
            onTriggered: menu.pane.select(tab)
        }
    }
    MenuDivider {}
    MenuRow {
        title: "Close current tab"
        onTriggered: menu.pane.closeTab(menu.pane.tab)
    }
}
