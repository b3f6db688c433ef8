pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// A question with its suggested answers and a field for another. At most one of the two holds the response.
Column {
    id: question

    required property ToolPrompt prompt

    /// The index of an option, or -1.
    property int selected: -1
    readonly property string response: selected >= 0 ? prompt.options[selected] : field.text.trim()
    readonly property bool hasOptions: prompt.options.length > 0

    function choose(option: int) {
        selected = option === selected ? -1 : option;
        field.clear();
    }

    function submit() {
        if (response !== "")
            prompt.reply(response);
    }

    spacing: 12

    ScrollArea {
        id: choicesArea
        objectName: "choices"
        x: -4
        width: question.width + 8
        height: Math.min(contentHeight, 240)
        contentHeight: choices.height

        Column {
            id: choices
            // Clear of the scroll bar.
            width: choicesArea.width - (choicesArea.contentHeight > choicesArea.height ? Look.gap : 0)
            spacing: Look.gap

            SelectableText {
                width: choices.width
                leftPadding: 4
                rightPadding: 4
                bottomPadding: question.hasOptions ? 6 : 0
                text: question.prompt.detail
                lineSpacing: 3
            }
            Repeater {
                model: question.prompt.shownOptions
                delegate: QuestionOption {
                    id: option

                    required property int index
                    required property string modelData

                    width: choices.width
                    number: index + 1
                    title: modelData
                    isSelected: index === question.selected
                    onClicked: question.choose(index)
                    onVisualFocusChanged: if (visualFocus) choicesArea.reveal(option)
                }
            }
        }
    }
    RowLayout {
        width: question.width
        spacing: Look.gap

        Glyph {
            implicitWidth: 20
            iconName: "edit02"
            color: Look.subtle
            title: "Write a response"
            tip: ""
            focusPolicy: Qt.NoFocus
            onClicked: field.forceActiveFocus()
        }
        LineField {
            id: field
            objectName: "response"
            Layout.fillWidth: true
            Layout.preferredHeight: 28
            plain: true
            // Qt would cut a pasted text at 32,767 characters.
            maximumLength: 0x7fffffff
            placeholderText: invitation.advanceWidth <= width ? invitation.text : "Your response"
            placeholderTextColor: Look.faded(Look.subtle, 0.78)
            Accessible.name: "Your response"
            onTextChanged: if (text !== "") question.selected = -1
            onAccepted: question.submit()

            TextMetrics {
                id: invitation
                font: field.font
                text: question.hasOptions ? "Or write your own response" : "Write your response"
            }
        }
        PillButton {
            objectName: "skip"
            implicitHeight: 28
            horizontalPadding: 10
            title: "Skip"
            fill: Look.hover
            onClicked: question.prompt.decline()

            Box {
                anchors.fill: parent
                radius: height / 2
                color: "transparent"
                border.color: Look.hairline
            }
        }
        PillButton {
            objectName: "sendResponse"
            implicitHeight: 28
            horizontalPadding: 10
            title: "Send"
            enabled: question.response !== ""
            color: Look.buttonLabel
            fill: enabled ? Look.primaryButton : Look.faded(Look.subtle, 0.65)
            onClicked: question.submit()
        }
    }
}
