import QtQuick
import Brindlark.Ui

/// A row of the model menu: a title, perhaps over a subtitle, and at the right a value and a mark.
BaseButton {
    id: row

    property string subtitle
    property string value
    property string leadingIcon
    /// The choice in force, which has a tick.
    property bool isCurrent: false
    /// It leads to another page.
    property bool leadsOn: false
    property bool centred: false
    property color color: Look.foreground
    property color fill: "transparent"

    objectName: title
    width: parent?.width ?? 0
    horizontalPadding: 10
    verticalPadding: 8
    radius: 10
    font: Look.messageFont
    Accessible.description: subtitle || value
    Accessible.selected: isCurrent

    background: Box {
        radius: row.radius
        color: Qt.tint(row.fill, Look.faded(Look.foreground, row.down ? 0.1 : row.hovered ? 0.05 : 0))
    }
    contentItem: Item {
        implicitHeight: texts.height

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            name: row.leadingIcon
        }
        Column {
            id: texts
            x: row.leadingIcon === "" ? 0 : 22
            anchors.verticalCenter: parent.verticalCenter
            width: ending.x - x - (ending.width > 0 ? 3 : 0)
            spacing: 4

            PlainText {
                width: parent.width
                horizontalAlignment: row.centred ? Text.AlignHCenter : Text.AlignLeft
                text: row.title
                font: row.font
                color: row.color
            }
            PlainText {
                width: parent.width
                visible: text !== ""
                text: row.subtitle
                color: Look.subtle
            }
        }
        Row {
            id: ending
            anchors.right: parent.right
            height: parent.height
            spacing: 10

            PlainText {
                anchors.verticalCenter: parent.verticalCenter
                visible: text !== ""
                text: row.value
                font: row.font
                color: Look.subtle
            }
            Icon {
                anchors.verticalCenter: parent.verticalCenter
                visible: name !== ""
                name: row.isCurrent ? "tick02" : row.leadsOn ? "arrowRight01" : ""
                size: row.isCurrent ? 16 : 14
                color: row.isCurrent ? Look.accent : Look.subtle
            }
        }
    }

    HoverHandler {
        cursorShape: Qt.PointingHandCursor
    }
}
