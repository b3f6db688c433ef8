pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// What a tool call puts to the user: a question, a request for consent, or files to review.
FocusScope {
    id: card

    required property ToolPrompt prompt

    readonly property bool isQuestion: prompt.kind === ToolPrompt.Question

    objectName: "questionCard"
    implicitHeight: content.implicitHeight + 2 * Look.padding
    Accessible.role: Accessible.Grouping
    Accessible.name: prompt.title

    Box {
        anchors.fill: parent
        radius: 20
        color: Look.sheet
        border.color: Look.hairline
    }
    ColumnLayout {
        id: content
        x: Look.padding
        y: Look.padding
        width: card.width - 2 * Look.padding
        spacing: 12

        RowLayout {
            spacing: Look.gap

            Icon {
                name: "helpCircle"
                color: Look.subtle
            }
            PlainText {
                Layout.fillWidth: true
                text: card.prompt.title
                color: Look.subtle
                Accessible.role: Accessible.Heading
                Accessible.name: text
            }
            Glyph {
                objectName: "dismiss"
                implicitWidth: 20
                implicitHeight: 20
                iconName: "cancel01"
                size: 12
                color: Look.subtle
                title: card.isQuestion ? "Dismiss question" : "Dismiss approval"
                tip: card.isQuestion ? "Skip question" : "Decline"
                onClicked: card.prompt.decline()
            }
        }
        Lazy {
            Layout.fillWidth: true
            sourceComponent: card.isQuestion ? responses : reviewActions
        }
    }
    Component {
        id: responses

        QuestionResponses {
            prompt: card.prompt
        }
    }
    Component {
        id: reviewActions

        ConsentActions {
            prompt: card.prompt
        }
    }
}
