import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Names the model and its effort, as far as there is room.
ResponseButton {
    id: button

    required property int chatModel
    required property int effort
    required property bool code
    required property bool compact
    /// The width that it may take.
    required property real room

    /// Its width with the icon alone.
    readonly property real minimumWidth: iconAlone.implicitWidth + 2 * horizontalPadding

    objectName: "modelButton"
    implicitWidth: label.shown.implicitWidth + 2 * horizontalPadding
    implicitHeight: 28
    horizontalPadding: 10
    radius: 14
    font: compact ? Look.detailFont : Look.controlFont
    color: Look.actionText
    title: "Model and effort"
    tip: "Choose model and effort"
    Accessible.description: `${ChatModels.title(chatModel, code)}, ${ChatModels.effortName(effort)}`

    contentItem: Item {
        FirstThatFits {
            id: label
            width: button.room - 2 * button.horizontalPadding
            height: parent.height

            Row {
                spacing: 4

                IconLabel {
                    title: nameAlone.title
                    font: button.font
                    color: button.color
                }
                IconLabel {
                    title: ChatModels.effortName(button.effort)
                    font: button.font
                    color: Look.subtle
                }
            }
            IconLabel {
                id: nameAlone
                title: ChatModels.label(button.chatModel, button.code)
                font: button.font
                color: button.color
            }
            IconLabel {
                id: iconAlone
                iconName: "brain01"
                iconSize: 15
                color: button.color
            }
        }
    }

    HoverHandler {
        enabled: button.enabled
        cursorShape: Qt.PointingHandCursor
    }
}
