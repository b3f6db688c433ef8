pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// Text that can be selected and copied, shown as it stands.
TextEdit {
    id: label

    /// Between its lines.
    property int lineSpacing: 0

    readOnly: true
    // A finger scrolls what is around it.
    selectByMouse: !finger.active
    persistentSelection: editMenu.isOpen
    textFormat: TextEdit.PlainText
    wrapMode: TextDrawing.hasEndlessWord(text) ? TextEdit.WrapAnywhere : TextEdit.Wrap
    font: Look.controlFont
    color: Look.foreground
    selectionColor: Look.selection
    selectedTextColor: color
    Accessible.role: Accessible.StaticText
    Accessible.name: text
    onSelectedTextChanged: TextDrawing.drawWhole(label)
    onTextChanged: if (lineSpacing > 0) TextDrawing.spaceLines(label, lineSpacing)
    Component.onCompleted: if (lineSpacing > 0) TextDrawing.spaceLines(label, lineSpacing)

    PointHandler {
        id: finger
        acceptedDevices: PointerDevice.TouchScreen
    }
    MenuArea {
        id: editMenu

        EditMenu {
            editor: label
        }
    }
}
