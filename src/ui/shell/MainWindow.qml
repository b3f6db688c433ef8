import QtQuick
import QtQuick.Controls.Basic
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The window of the program.
Window {
    id: window

    required property Workspace workspace

    width: 1440
    height: 850
    minimumWidth: 1000
    minimumHeight: 630
    visible: true
    title: "Brindlark"
    color: Look.ink
    palette {
        window: Look.ink
        windowText: Look.foreground
        base: Look.canvas
        text: Look.foreground
        placeholderText: Look.subtle
        buttonText: Look.buttonLabel
        highlight: Look.primaryButton
        highlightedText: Look.canvas
    }

    Shortcut {
        sequence: "Ctrl+Q"
        onActivated: Qt.quit()
    }
    ColumnLayout {
        anchors.fill: parent
        anchors.margins: 2 * Look.gap

        PlainText {
            objectName: "error"
            visible: text !== ""
            text: window.workspace.window.error
            Layout.fillWidth: true
        }
        TextArea {
            objectName: "draft"
            focus: true
            font: Look.messageFont
            wrapMode: TextArea.Wrap
            placeholderText: "Message"
            text: window.workspace.composer.draft
            onTextChanged: window.workspace.composer.draft = text
            Layout.fillWidth: true
            Layout.fillHeight: true
        }
    }
}
