pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// A web page, with our tooltip and our context menu.
PageHost {
    id: view

    onMenuRequested: position => editMenu.make().openAt(view, position.x, position.y)
    onToolTipChanged: {
        Tips.remove(tip);
        tip.pointer = pointerInScene();
        if (toolTip !== "")
            Tips.add(tip, view);
    }

    // Not a Tip: the page keeps the moves of the pointer to itself.
    QtObject {
        id: tip

        readonly property string text: view.toolTip
        property point pointer
    }
    MenuArea {
        id: editMenu
        // The page hears the right button first, and may want it for itself.
        takesClicks: false

        PopupMenu {
            MenuRow {
                objectName: "pageCut"
                enabled: view.canEdit(PageHost.Edit.cut)
                title: "Cut"
                shortcut: "Ctrl+X"
                onTriggered: view.edit(PageHost.Edit.cut)
            }
            MenuRow {
                objectName: "pageCopy"
                enabled: view.canEdit(PageHost.Edit.copy)
                title: "Copy"
                shortcut: "Ctrl+C"
                onTriggered: view.edit(PageHost.Edit.copy)
            }
            MenuRow {
                objectName: "pagePaste"
                enabled: view.canEdit(PageHost.Edit.paste)
                title: "Paste"
                shortcut: "Ctrl+V"
                onTriggered: view.edit(PageHost.Edit.paste)
            }
            MenuRow {
                objectName: "pageSelectAll"
                enabled: view.canEdit(PageHost.Edit.selectAll)
                title: "Select all"
                shortcut: "Ctrl+A"
                onTriggered: view.edit(PageHost.Edit.selectAll)
            }
        }
    }
}
