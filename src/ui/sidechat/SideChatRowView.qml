pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// One TranscriptRow of a side chat: chooses its view, and keeps the distance to the row above.
Item {
    id: row

    required property real contentWidth

    required property int index
    required property var model
    required property var content
    required property bool beginsLine

    readonly property string kind: model.id.kind
    readonly property int gap: beginsLine && index > 0 ? 20 : 0

    objectName: kind + " row"
    // Text without a width has no height, and the list would make all its rows to fill itself.
    height: contentWidth > 0 ? gap + Math.ceil(view.height) : 1000

    Lazy {
        id: view
        x: Math.round((row.width - width) / 2)
        y: row.gap
        width: row.contentWidth
        sourceComponent: row.kind !== "piece" ? ({prompt, working})[row.kind] : row.content.isTable ? table : prose
    }

    Component {
        id: prompt
        Item {
            id: slot

            readonly property bool isFirst: row.content.isFirst
            readonly property bool isLast: row.content.isLast

            implicitHeight: message.y + message.implicitHeight + (isLast ? 9 : 0)

            RoundedSlice {
                anchors.right: parent.right
                width: slot.isFirst && slot.isLast ? message.implicitWidth + 2 * message.x : slot.width
                height: slot.height
                isFirst: slot.isFirst
                isLast: slot.isLast
                radius: 16
                color: Look.bubble

                MessageText {
                    id: message
                    objectName: "sideChatQuestion"
                    x: 12
                    // The text brings 3 more above and below it.
                    y: slot.isFirst ? 9 : 0
                    content: row.content.part
                    room: row.contentWidth - 2 * x
                    ground: Look.bubble
                }
            }
        }
    }
    Component {
        id: prose
        MessageText {
            objectName: "sideChatReply"
            content: row.content
            room: row.contentWidth
            onLinkActivated: link => Desktop.openLink(link)
        }
    }
    Component {
        id: table
        ReplyTableView {
            piece: row.content
            onLinkActivated: link => Desktop.openLink(link)
        }
    }
    Component {
        id: working
        WorkingText {
            objectName: "sideChatWorking"
            title: row.content
            font: Look.messageFont
        }
    }
}
