import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The menu at the end of the page's toolbar.
PopupMenu {
    id: menu

    required property TabPage page
    required property CurrentProject project

    readonly property bool isPreview: page.site !== null
    readonly property bool hasSource: page.site?.showsPage ?? false

    signal addressWanted()
    signal sourceWanted()
    signal copyWanted()

    MenuRow {
        objectName: "focusAddress"
        title: "Focus address"
        shortcut: CommandKeys.address
        onTriggered: menu.addressWanted()
    }
    MenuRow {
        objectName: "copyUrl"
        visible: !menu.isPreview
        enabled: menu.page.address !== ""
        title: "Copy URL"
        onTriggered: Desktop.copy(menu.page.address)
    }
    MenuRow {
        visible: !menu.isPreview
        enabled: menu.page.address !== ""
        title: "Open in default browser"
        onTriggered: Desktop.openLink(menu.page.address)
    }
    MenuRow {
        objectName: "viewPageSource"
        visible: menu.hasSource
        title: "View page source"
        onTriggered: menu.sourceWanted()
    }
    MenuRow {
        objectName: "copyFilePath"
        visible: menu.hasSource
        title: "Copy file path"
        onTriggered: menu.copyWanted()
    }
    SubMenu {
        visible: menu.isPreview && menu.project.hasFolder
        title: "Project folder"

        ProjectLocationActions {
            folder: menu.project.folder
        }
    }
    MenuRow {
        visible: menu.isPreview
        title: "Show in file manager"
        onTriggered: Desktop.reveal(Desktop.fileUrl(menu.page.site.pageFile))
    }
    MenuRow {
        objectName: "returnToStartPage"
        visible: menu.isPreview
        title: "Return to start page"
        onTriggered: menu.page.loadSite()
    }
    MenuDivider {}
    MenuRow {
        objectName: "zoomIn"
        title: "Zoom in"
        onTriggered: menu.page.zoomBy(1)
    }
    MenuRow {
        objectName: "zoomOut"
        title: "Zoom out"
        onTriggered: menu.page.zoomBy(-1)
    }
    MenuRow {
        objectName: "resetZoom"
        title: "Reset zoom"
        onTriggered: menu.page.resetZoom()
    }
}
