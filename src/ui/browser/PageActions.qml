import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The menu at the end of the page's toolbar.
PopupMenu {
    id: menu

    required property TabPage page

    signal addressWanted()

    MenuRow {
        objectName: "focusAddress"
        title: "Focus address"
        shortcut: CommandKeys.address
        onTriggered: menu.addressWanted()
    }
    MenuRow {
        objectName: "copyUrl"
        enabled: menu.page.address !== ""
        title: "Copy URL"
        onTriggered: Desktop.copy(menu.page.address)
    }
    MenuRow {
        enabled: menu.page.address !== ""
        title: "Open in default browser"
        onTriggered: Desktop.openLink(menu.page.address)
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
