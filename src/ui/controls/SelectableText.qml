pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// Text that can be selected and copied, shown as it stands.
TextEdit {
    id: label

    readOnly: true
    selectByMouse: true
    persistentSelection: editMenu.isOpen
    textFormat: TextEdit.PlainText
    wrapMode: TextEdit.Wrap
    font: Look.controlFont
    color: Look.foreground
    selectionColor: Look.selection
    selectedTextColor: color
    Accessible.role: Accessible.StaticText
    Accessible.name: text
    onSelectedTextChanged: TextDrawing.drawWhole(label)

    MenuArea {
        id: editMenu

        EditMenu {
            editor: label
        }
    }
}
