import QtQuick
import Brindlark.Ui

/// The icon button that copies. It shows a tick for a moment when the clipboard has taken the text.
Glyph {
    readonly property bool hasCopied: confirmation.running

    function copy(text: string) {
        confirmation.running = Desktop.copy(text);
    }

    iconName: hasCopied ? "tick02" : "copy01"

    Timer {
        id: confirmation
        interval: 1400
    }
}
