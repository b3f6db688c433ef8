import QtQuick
import Brindlark.Ui

/// One approval mode in the panel, with a line that says what it means.
ResponseButton {
    id: row

    property string description
    property bool isSelected: false
    /// The arrow keys have chosen it.
    property bool isHighlighted: false
    property bool warns: false

    objectName: title
    implicitHeight: 43
    horizontalPadding: 8
    color: warns ? Look.orange : Look.foreground
    fill: Look.faded(Look.accent, isHighlighted ? 0.14 : 0)
    opacity: enabled ? 1 : 0.55
    Accessible.description: description
    Accessible.selected: isSelected

    contentItem: Item {
        Column {
            anchors.verticalCenter: parent.verticalCenter
            width: tick.x - 6
            spacing: 1

            PlainText {
                text: row.title
                color: row.color
            }
            PlainText {
                width: parent.width
                text: row.description
                font: Look.detailFont
                color: row.warns ? Look.orange : Look.subtle
                wrapMode: Text.NoWrap
                fontSizeMode: Text.HorizontalFit
                minimumPixelSize: 11
                elide: Text.ElideRight
            }
        }
        Icon {
            id: tick
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            visible: row.isSelected
            name: "tick02"
            color: row.color
        }
    }
}
