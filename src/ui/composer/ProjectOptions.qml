pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The menu of the plus button in a coding chat.
PopupMenu {
    id: menu

    required property Workspace workspace

    readonly property ProjectList list: workspace.projects.list
    readonly property string path: Desktop.path(workspace.project.folder)

    above: true

    MenuRow {
        objectName: "showUsage"
        title: "Usage…"
        onTriggered: menu.workspace.window.settings(WindowState.SettingsPage.usage)
    }
    MenuRow {
        objectName: "attachFiles"
        title: "Attach files or screenshots…"
        onTriggered: menu.workspace.attachments.imports.chooseSources()
    }
    MenuRow {
        objectName: "enableComputerUse"
        visible: !menu.workspace.computer.isEnabled
        enabled: menu.workspace.computer.canEnable
        title: "Enable Computer Use…"
        onTriggered: menu.workspace.computer.askToEnable()
    }
    MenuRow {
        objectName: "showComputerPermissions"
        title: "Computer Use Permissions…"
        onTriggered: menu.workspace.computer.permissions.show()
    }
    MenuRow {
        objectName: "shareAppWindow"
        enabled: menu.workspace.computer.canShareWindow
        title: "Share app window…"
        onTriggered: menu.workspace.computer.picker.isOpen = true
    }
    SubMenu {
        objectName: "newChatInProject"
        visible: menu.list.projects.length > 0
        title: "New chat in project"

        Repeater {
            model: menu.list.projects

            MenuRow {
                required property url modelData

                objectName: "newChatIn " + title
                title: menu.list.projectName(modelData)
                tip: Desktop.path(modelData)
                onTriggered: menu.workspace.chats.startChatIn(modelData)
            }
        }
    }
    MenuRow {
        objectName: "revealProject"
        visible: menu.path !== ""
        title: "Reveal " + (menu.path.split("/").filter(name => name !== "").pop() ?? "/")
        onTriggered: Desktop.openFolder(menu.workspace.project.folder)
    }
}
