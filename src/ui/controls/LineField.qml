pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Brindlark.Ui

/// One line of text to edit. Its placeholder is also its name for assistive technology.
T.TextField {
    id: field

    /// Without a frame and without padding.
    property bool plain: false

    implicitWidth: 180
    implicitHeight: plain ? Math.ceil(contentHeight) + topPadding + bottomPadding : 28
    leftPadding: plain ? 0 : 9
    rightPadding: plain ? 0 : 9
    verticalAlignment: TextInput.AlignVCenter
    font: Look.controlFont
    color: Look.foreground
    placeholderTextColor: Look.subtle
    selectionColor: Look.selection
    selectedTextColor: color
    selectByMouse: true
    persistentSelection: editMenu.isOpen
    opacity: enabled ? 1 : Look.disabledOpacity
    Accessible.name: placeholderText
    Keys.onMenuPressed: editMenu.openBelow(field)

    background: FieldFrame {
        visible: !field.plain
        hasFocus: field.activeFocus
    }

    PlainText {
        x: field.leftPadding
        y: field.topPadding
        width: field.width - field.leftPadding - field.rightPadding
        height: field.height - field.topPadding - field.bottomPadding
        visible: field.length === 0 && field.preeditText === ""
        text: field.placeholderText
        font: field.font
        color: field.placeholderTextColor
        verticalAlignment: Text.AlignVCenter
        wrapMode: Text.NoWrap
        elide: Text.ElideRight
    }
    MenuArea {
        id: editMenu

        EditMenu {
            editor: field
        }
    }
}
