import QtQuick
import QtQuick.Templates as T
import Brindlark.Ui
import Brindlark.Workspace

/// The window of the program. It draws its own title line and frame.
Window {
    id: window

    required property Workspace workspace

    /// Qt leaves the focus with a control that is hidden, and with the window when the control is disabled or gone.
    readonly property bool isFocusLost: activeFocusItem === contentItem || activeFocusItem?.visible === false

    function focusComposer() {
        if (commands.inCode)
            workspace.composer.requestFocus();
        else
            workspace.sideChats.chatSession.requestFocus();
    }

    width: 1440
    height: 850
    // Half of a screen of 1920, or GNOME puts no other window beside it.
    minimumWidth: 960
    minimumHeight: 630
    visible: true
    flags: Qt.Window | Qt.FramelessWindowHint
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

    Commands {
        id: commands
        workspace: window.workspace
        window: window
    }
    Connections {
        target: Desktop
        function onFailed(sentence: string) {
            window.workspace.window.warn(sentence);
        }
    }
    // Not at once, because what has replaced the control may ask for the focus.
    Timer {
        interval: 0
        running: window.isFocusLost && Popups.count === 0
        onTriggered: window.focusComposer()
    }

    // The pages have title lines of their own. This one moves the window while they are disabled.
    TitleLine {
        id: titleLine
        width: window.width
    }
    CoverableContent {
        anchors.fill: parent
        covered: Popups.sheetOpen
        Accessible.role: Accessible.Pane

        TitleControls {
            z: 1
            width: content.sidebarWidth
            height: titleLine.height
            commands: commands
            Accessible.role: Accessible.ToolBar
        }
        MainView {
            id: content
            anchors.fill: parent
            // What is written before the library is there would be written into another context.
            enabled: commands.isReady
            workspace: window.workspace
            Accessible.role: Accessible.Pane
        }
    }
    Layers {
        anchors.fill: parent
        z: 2
        workspace: window.workspace
        sidebarWidth: content.sidebarWidth
        onComposerWanted: window.focusComposer()
    }
    WindowFrame {
        objectName: "windowFrame"
        anchors.fill: parent
        z: (T.Overlay.overlay?.z ?? 0) + 1
        window: window
    }
}
