pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Brindlark.Ui

/// Several lines of text to edit, as high as its text. Its placeholder is also its name for assistive technology.
///
/// To let it scroll: `ScrollArea { TextBox.flickable: TextBox {} }`.
T.TextArea {
    id: box

    /// Without a frame and without padding.
    property bool plain: false
    /// Gets files and pictures when they are pasted. Without it only text is pasted.
    property FilePaste filePaste: null

    function pasteFilesByKey(event: KeyEvent) {
        event.accepted = filePaste !== null && event.matches(StandardKey.Paste) // qmllint disable unqualified
            && filePaste.isOffered();
        if (event.accepted && !event.isAutoRepeat)
            filePaste.paste();
    }

    implicitWidth: 180
    implicitHeight: Math.ceil(contentHeight) + topPadding + bottomPadding
    padding: plain ? 0 : 6
    leftPadding: plain ? padding : 9
    rightPadding: plain ? padding : 9
    textFormat: TextEdit.PlainText
    wrapMode: TextDrawing.hasEndlessWord(text) ? TextEdit.WrapAnywhere : TextEdit.Wrap
    font: Look.controlFont
    color: Look.foreground
    placeholderTextColor: Look.subtle
    selectionColor: Look.selection
    selectedTextColor: color
    selectByMouse: true
    persistentSelection: editMenu.isOpen
    opacity: enabled ? 1 : Look.disabledOpacity
    Accessible.name: placeholderText
    Keys.onPressed: event => pasteFilesByKey(event)
    Keys.onMenuPressed: editMenu.openBelow(box)
    Keys.onTabPressed: nextItemInFocusChain().forceActiveFocus(Qt.TabFocusReason)
    Keys.onBacktabPressed: nextItemInFocusChain(false).forceActiveFocus(Qt.BacktabFocusReason)
    onSelectedTextChanged: TextDrawing.drawWhole(box)
    onTextChanged: TextDrawing.endStepAfterBlank(box, cursorPosition)
    Component.onCompleted: TextDrawing.colorEmoji(box)

    background: FieldFrame {
        visible: !box.plain
        hasFocus: box.activeFocus
    }

    PlainText {
        x: box.leftPadding
        y: box.topPadding
        width: box.width - box.leftPadding - box.rightPadding
        visible: box.length === 0 && box.preeditText === ""
        text: box.placeholderText
        font: box.font
        color: box.placeholderTextColor
    }
    MenuArea {
        id: editMenu

        EditMenu {
            editor: box
            filePaste: box.filePaste
        }
    }
}
