import QtQuick
import Brindlark.Ui

/// What a right click offers in text.
PopupMenu {
    id: menu

    /// A TextInput or a TextEdit.
    required property var editor
    property FilePaste filePaste: null

    readonly property bool pastesFiles: filePaste !== null && filePaste.isOffered()
    readonly property bool hasSelection: editor.selectedText !== ""

    MenuRow {
        visible: !menu.editor.readOnly
        enabled: menu.hasSelection
        title: "Cut"
        shortcut: "Ctrl+X"
        onTriggered: menu.editor.cut()
    }
    MenuRow {
        enabled: menu.hasSelection
        title: "Copy"
        shortcut: "Ctrl+C"
        onTriggered: menu.editor.copy()
    }
    MenuRow {
        visible: !menu.editor.readOnly
        enabled: menu.pastesFiles || menu.editor.canPaste
        title: "Paste"
        shortcut: "Ctrl+V"
        onTriggered: menu.pastesFiles ? menu.filePaste.paste() : menu.editor.paste()
    }
    MenuRow {
        enabled: menu.editor.length > 0
        title: "Select all"
        shortcut: "Ctrl+A"
        onTriggered: {
            menu.editor.selectAll();
            menu.editor.forceActiveFocus();
        }
    }
}
