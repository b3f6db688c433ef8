pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A message of the user, at the right edge of its width. Its actions show in a band below it, which takes room only
/// before a failure.
Item {
    id: prompt

    required property Workspace workspace
    required property var lineID
    required property string text
    /// A date, or undefined.
    property var created
    property bool hasFailure: false
    /// A very long message is several of these, one below the other, each with some of its lines.
    property string part: text
    property bool isFirst: true
    property bool isLast: true

    readonly property int bandHeight: isLast ? 32 : 0
    /// The short form of the C locale has seconds.
    readonly property string timeFormat: Qt.locale().timeFormat(Locale.ShortFormat).replace(":ss", "")
    readonly property bool canBranch: workspace.turn.status === ""

    function branch() {
        workspace.chats.branch(lineID);
    }

    implicitHeight: bubble.height + (hasFailure ? bandHeight : 0)

    Item {
        anchors.right: parent.right
        width: Math.max(bubble.width, actions.width)
        height: bubble.height + prompt.bandHeight

        HoverHandler {
            id: hover
        }
        Item {
            id: bubble
            objectName: "promptBubble"
            anchors.right: parent.right
            width: prompt.isFirst && prompt.isLast ? message.implicitWidth + 2 * message.x : prompt.width
            height: message.y + message.implicitHeight + (prompt.isLast ? 9 : 0)

            RoundedSlice {
                anchors.fill: parent
                isFirst: prompt.isFirst
                isLast: prompt.isLast
                radius: 20
                color: Look.bubble
            }
            MessageText {
                id: message
                x: 17
                // The text brings 3 more above and below it.
                y: prompt.isFirst ? 9 : 0
                content: prompt.part
                room: prompt.width - 2 * x
                ground: Look.bubble
                hasMenu: false
            }
            MenuArea {
                PopupMenu {
                    MenuRow {
                        title: "Copy"
                        onTriggered: copy.copy(message.selectedText || prompt.text)
                    }
                    MenuRow {
                        title: "Use as draft"
                        enabled: prompt.workspace.composer.draft === ""
                        onTriggered: prompt.workspace.composer.prefill(prompt.text)
                    }
                    MenuRow {
                        title: "Edit in new branch"
                        enabled: prompt.canBranch
                        onTriggered: prompt.branch()
                    }
                }
            }
        }
        // Only transparent without the pointer, so that Tab still reaches it.
        Row {
            id: actions
            objectName: "promptActions"
            anchors.right: parent.right
            anchors.bottom: parent.bottom
            visible: prompt.isLast
            rightPadding: 4
            spacing: 3
            opacity: hover.hovered || copy.activeFocus || edit.activeFocus ? 1 : 0

            Behavior on opacity {
                Ease {
                    duration: Look.time(120)
                }
            }

            PlainText {
                anchors.verticalCenter: parent.verticalCenter
                visible: text !== ""
                text: prompt.created?.toLocaleTimeString(Qt.locale(), prompt.timeFormat) ?? ""
                color: Look.subtle
                font: Look.captionFont
            }
            CopyButton {
                id: copy
                objectName: "copyMessage"
                title: "Copy message"
                onClicked: copy.copy(prompt.text)
            }
            Glyph {
                id: edit
                objectName: "editInBranch"
                iconName: "pencilEdit01"
                title: "Edit in new branch"
                enabled: prompt.canBranch
                onClicked: prompt.branch()
            }
        }
    }
}
