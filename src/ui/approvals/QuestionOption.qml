import QtQuick
import Brindlark.Ui

/// A suggested answer with its number. Its `title` wraps.
ResponseButton {
    id: option

    required property int number
    required property bool isSelected

    objectName: `option ${number}`
    padding: 4
    radius: 6
    fill: isSelected ? Look.selected : "transparent"
    Accessible.selectable: true
    Accessible.selected: isSelected

    contentItem: Item {
        implicitHeight: Math.max(label.y + label.height + label.y, badge.height)

        Box {
            id: badge
            width: 20
            height: 20
            radius: 4
            color: option.isSelected ? Look.primaryButton : Look.hover
            border.color: Look.hairline

            PlainText {
                anchors.centerIn: parent
                text: option.number
                font: Look.detailFont
                color: option.isSelected ? Look.buttonLabel : Look.subtle
            }
        }
        PlainText {
            id: label
            x: badge.width + Look.gap
            y: 2
            width: parent.width - x
            text: option.title
        }
    }
}
