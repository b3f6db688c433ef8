import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What can be done with a project.
PopupMenu {
    id: menu

    required property Workspace workspace
    required property url folder

    MenuRow {
        title: "New chat"
        onTriggered: menu.workspace.chats.startChatIn(menu.folder)
    }
    MenuRow {
        objectName: "renameProject"
        title: "Rename project…"
        onTriggered: menu.workspace.projects.list.startProjectRename(menu.folder)
    }
    ProjectLocationActions {
        folder: menu.folder
    }
    MenuDivider {}
    MenuRow {
        objectName: "removeProject"
        title: "Remove from sidebar"
        iconName: "sidebarLeft"
        tip: "Keeps your chats and files. Restore from the sidebar filter menu."
        onTriggered: menu.workspace.projects.list.removeSidebarProject(menu.folder)
    }
}
