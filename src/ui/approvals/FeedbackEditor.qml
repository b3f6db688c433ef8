import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// Where the user writes what the agent should do instead of what it asks for.
ColumnLayout {
    id: editor

    /// Read once, when the editor appears. From then on it says what is written.
    required property string feedback
    /// Sending has failed.
    required property bool wasRefused
    required property bool isOnTop

    signal edited(text: string)
    signal sent()
    signal wentBack()

    spacing: 12

    Component.onCompleted: {
        field.text = feedback;
        field.cursorPosition = field.length;
        field.forceActiveFocus();
    }

    Box {
        Layout.fillWidth: true
        implicitHeight: 66 + 2 * 12
        radius: 12
        color: Look.composer
        // The box is as white as the sheet.
        border.color: Look.edge

        ScrollArea {
            anchors.fill: parent
            anchors.margins: 12

            TextBox.flickable: MessageField {
                id: field
                objectName: "feedback"
                placeholderText: "What should Brindlark do instead?"
                onTextChanged: editor.edited(text)
            }
        }
    }
    RowLayout {
        spacing: 10

        PlainText {
            objectName: "feedbackHint"
            Layout.fillWidth: true
            text: editor.wasRefused ? "Check that the project folder is still available."
                : "Stops the current task and sends this message. Earlier edits stay saved."
            color: editor.wasRefused ? Look.orange : Look.subtle
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
        OtherChoice {
            objectName: "backToDecisions"
            title: "Back"
            onClicked: editor.wentBack()
        }
        PrimaryChoice {
            objectName: "denyAndSend"
            title: "Deny and send"
            enabled: editor.feedback.trim() !== ""
            opacity: enabled ? 1 : Look.disabledOpacity
            isOnTop: editor.isOnTop
            onClicked: editor.sent()
        }
    }
}
