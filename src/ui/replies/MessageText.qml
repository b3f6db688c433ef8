pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// The text of a message in the transcript's font. Give it its `content` and the `room` to wrap in.
PaintedMessage {
    id: message

    /// False where the view around it has a context menu of its own.
    property bool hasMenu: true

    // What the menu asks of an editor.
    readonly property bool readOnly: true
    readonly property bool canPaste: false
    readonly property int length: text.length

    font: Look.messageFont
    color: Look.foreground
    ground: Look.canvas
    quoteColor: Look.subtle
    linkColor: Look.accent
    ruleColor: Look.hairline
    selectionColor: Look.selection
    Accessible.role: Accessible.StaticText
    Accessible.name: text.trim()

    Tip {
        text: message.pointedAddress
    }
    MenuArea {
        enabled: message.hasMenu

        EditMenu {
            editor: message
        }
    }
}
