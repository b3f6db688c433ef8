import QtQuick
import Brindlark.Ui

/// A source in the sheet of all sources: its whole name and the start of its text.
SourceButton {
    id: match

    required property bool isSelected

    objectName: "match " + title
    padding: 10
    radius: 9
    fill: isSelected ? Look.faded(Look.accent, 0.14) : "transparent"
    // The arrow keys of the search field lead here.
    focusPolicy: Qt.NoFocus
    Accessible.selected: isSelected
    Accessible.description: item.excerpt
    contentItem: Item {
        implicitHeight: Math.max(Math.ceil(texts.height), 30)

        SourceIcon {
            anchors.verticalCenter: parent.verticalCenter
            item: match.item
            size: 28
        }
        Column {
            id: texts
            anchors.verticalCenter: parent.verticalCenter
            x: 40
            width: arrow.x - 24 - x
            spacing: 4

            PlainText {
                width: parent.width
                text: match.item.name
                font: Look.weighted(Look.controlFont, Font.Medium)
            }
            PlainText {
                width: parent.width
                visible: text !== ""
                text: match.item.excerpt
                color: Look.subtle
                wrapMode: Text.NoWrap
                maximumLineCount: 1
                elide: Text.ElideRight
            }
        }
        Icon {
            id: arrow
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            name: match.item.isLink ? "arrowUpRight01" : "arrowRight01"
            color: Look.subtle
        }
    }
}
