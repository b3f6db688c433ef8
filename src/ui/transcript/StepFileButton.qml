import QtQuick
import Brindlark.Ui

/// The name of the file that a tool call has used, over a dotted line.
BaseButton {
    id: button

    objectName: "stepFile"
    radius: 4
    contentItem: ActivityLabel {
        id: label
        text: button.title
        color: button.hovered ? Look.foreground : Look.subtle
        elide: Text.ElideMiddle

        Icon {
            y: Math.round(label.baselineOffset) + 2
            width: label.contentWidth
            name: "dot"
            size: 3
            color: label.color
            fillMode: Image.Tile
            horizontalAlignment: Image.AlignLeft
        }
    }

    HoverHandler {
        cursorShape: Qt.PointingHandCursor
    }
}
