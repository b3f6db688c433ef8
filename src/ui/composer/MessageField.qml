pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// Text that the user writes to the model: without a frame, in the font of the chat, with a caret in the accent colour.
TextBox {
    id: field

    plain: true
    font: Look.messageFont
    onCursorPositionChanged: TextDrawing.keepGlyphs(field, cursorPosition)
    cursorDelegate: Box {
        id: caret

        // It stays lit while it moves.
        readonly property point position: Qt.point(x, y)

        width: 1
        // Of an opaque one the software renderer leaves out the middle, where it touches the last letter.
        color: Look.faded(Look.accent, 0.99)
        visible: field.cursorVisible && field.selectionStart === field.selectionEnd
        onPositionChanged: light()
        onVisibleChanged: light()
        Component.onCompleted: light()

        function light() {
            opacity = 1;
            blinking.stop();
            if (visible && blinking.interval > 0)
                blinking.start();
        }

        Timer {
            id: blinking
            interval: Application.styleHints.cursorFlashTime / 2
            repeat: true
            onIntervalChanged: caret.light()
            onTriggered: caret.opacity = 1 - caret.opacity
        }
    }

    DropArea {
        anchors.fill: parent
        keys: ["text/plain"]
        onEntered: drag => drag.accepted = !drag.hasUrls
        onDropped: drop => {
            field.cursorPosition = field.positionAt(drop.x, drop.y);
            field.insert(field.cursorPosition, drop.text);
            field.forceActiveFocus();
            drop.accept(Qt.CopyAction);
        }
    }
}
