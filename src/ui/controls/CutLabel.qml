import QtQuick
import Brindlark.Ui

/// Selectable text that is cut in the middle when it does not fit. Copying a selection over the cut gives all of it.
Item {
    id: label

    property string text
    property int maximumLineCount: 1
    property alias color: shown.color
    property alias font: shown.font

    /// The place in `text` of a place in what is shown.
    function uncut(position: int): int {
        const isBeforeCut = text.startsWith(shown.text.slice(0, position));
        return isBeforeCut ? position : position + text.length - shown.text.length;
    }

    implicitWidth: Math.ceil(whole.advanceWidth) + 1
    implicitHeight: shown.height
    baselineOffset: shown.baselineOffset

    TextMetrics {
        id: whole
        font: shown.font
        text: label.text.slice(0, 1000)
    }
    SelectableText {
        id: shown

        function copy() {
            Desktop.copy(label.text.slice(label.uncut(selectionStart), label.uncut(selectionEnd)));
        }

        width: label.width
        // A path or a command, also when its first letter is Arabic.
        horizontalAlignment: TextEdit.AlignLeft
        text: TextDrawing.cutInMiddle(label.text, font, label.width, label.maximumLineCount)
        Accessible.name: label.text
        Keys.onPressed: event => {
            event.accepted = event.matches(StandardKey.Copy) && selectedText !== "";
            if (event.accepted)
                copy();
        }
    }
}
