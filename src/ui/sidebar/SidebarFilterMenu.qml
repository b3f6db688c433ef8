pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What the sidebar lists, and in which order.
PopupMenu {
    id: menu

    required property Workspace workspace

    readonly property Preferences preferences: workspace.preferences
    readonly property SidebarRows listing: workspace.projects.sidebar
    readonly property var removed: listing.removedProjects()

    MenuRow {
        objectName: "onlyThisProject"
        title: "Only this project"
        ticked: menu.preferences.currentProjectOnly
        onTriggered: menu.preferences.currentProjectOnly = !ticked
    }
    MenuRow {
        objectName: "sortByName"
        title: "Sort by name"
        ticked: menu.preferences.alphabeticalChats
        onTriggered: menu.preferences.alphabeticalChats = !ticked
    }
    MenuDivider {}
    MenuRow {
        objectName: "collapseAll"
        title: "Collapse all projects"
        onTriggered: menu.listing.collapseAll()
    }
    MenuRow {
        objectName: "expandAll"
        title: "Expand all projects"
        onTriggered: menu.listing.expandAll()
    }
    MenuGroup {
        visible: menu.removed.length > 0

        MenuDivider {}
        SubMenu {
            objectName: "restoreProject"
            title: "Restore project"

            Repeater {
                model: menu.removed

                MenuRow {
                    required property var modelData

                    objectName: "restore"
                    title: modelData.title
                    onTriggered: menu.listing.restore(modelData.folder)
                }
            }
        }
    }
}
