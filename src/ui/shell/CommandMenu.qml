pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// The window's menu.
PopupMenu {
    id: menu

    required property Commands commands

    // It just fits into the smallest window.
    margins: 2

    readonly property Component row: MenuRow {
        required property Command modelData

        objectName: title
        visible: modelData.present
        enabled: modelData.enabled
        title: modelData.title
        shortcut: modelData.keys[0] ?? ""
        onTriggered: modelData.triggered()
    }

    Repeater {
        model: [menu.commands.update]
        delegate: menu.row
    }
    MenuDivider {
        visible: menu.commands.update.present
    }
    Repeater {
        model: menu.commands.fileItems
        delegate: menu.row
    }
    MenuDivider {}
    Repeater {
        model: menu.commands.viewItems
        delegate: menu.row
    }
    MenuDivider {}
    Repeater {
        model: menu.commands.windowItems
        delegate: menu.row
    }
}
