import QtQuick
import Brindlark.Ui

/// A tooltip on the screen: below the pointer, or above it at the foot of the window.
Box {
    property alias text: label.text
    property point pointer

    // The parent goes first when the program ends.
    readonly property size room: parent ? Qt.size(parent.width, parent.height) : Qt.size(0, 0)

    objectName: "tooltip"
    x: Math.round(Math.max(Math.min(pointer.x - 4, room.width - width - 6), 6))
    y: Math.round(pointer.y + 20 + height < room.height - 6 ? pointer.y + 20 : Math.max(pointer.y - 10 - height, 6))
    // Over Qt's layer of popups.
    z: 2000000
    width: Math.ceil(label.contentWidth) + 16
    height: Math.ceil(label.height) + 10
    radius: 6
    color: Look.foreground
    Accessible.role: Accessible.ToolTip
    Accessible.name: text

    PlainText {
        id: label
        // Lines in Arabic or Hebrew end at the right edge of the room for them.
        x: 8 - (horizontalAlignment === Text.AlignRight ? width - contentWidth : 0)
        y: 5
        width: 344
        maximumLineCount: 20
        elide: Text.ElideRight
        color: Look.canvas
        font: Look.detailFont
    }
}
