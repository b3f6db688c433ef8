import QtQuick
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
    Connections {
        target: Desktop
        function onFailed(sentence: string) {
            window.workspace.window.notify(sentence);
        }
    }
    PlainChat {
        anchors.fill: parent
        // What is written before the library is there would be written into another context.
        enabled: !window.workspace.library.isLoading
        workspace: window.workspace
    }
}
