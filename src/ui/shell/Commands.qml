import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The one list of commands, in the order of the window's menu. The menu and the shortcuts are made from it.
QtObject {
    id: commands

    required property Workspace workspace
    required property Window window

    readonly property WindowState shown: workspace.window
    readonly property bool inCode: shown.mode === WindowState.Mode.code
    readonly property bool isReady: !workspace.library.isLoading

    readonly property list<Command> fileItems: [
        Command {
            title: "New chat"
            keys: [CommandKeys.newChat]
            enabled: commands.isReady
            onTriggered: commands.workspace.chats.startChat()
        },
        Command {
            title: "New project…"
            keys: [CommandKeys.newProject]
            present: commands.inCode
            enabled: commands.isReady
            onTriggered: commands.shown.creatingProject = true
        },
        Command {
            title: "Open folder…"
            keys: [CommandKeys.openFolder]
            present: commands.inCode
            enabled: commands.isReady
            onTriggered: commands.workspace.projects.choice.openFolder()
        }
    ]
    readonly property list<Command> viewItems: [
        Command {
            title: "Search chats…"
            keys: ["Ctrl+K"]
            present: commands.inCode
            enabled: commands.isReady
            onTriggered: commands.shown.searchOpen = true
        },
        Command {
            id: back
            title: "Back"
            keys: ["Ctrl+[", "Alt+Left"]
            present: commands.inCode
            enabled: commands.shown.showingAutomations || commands.workspace.chats.canGoBack
            onTriggered: commands.workspace.chats.goBack()
        },
        Command {
            id: forward
            title: "Forward"
            keys: ["Ctrl+]", "Alt+Right"]
            present: commands.inCode && !commands.shown.showingAutomations
            enabled: present && commands.workspace.chats.canGoForward
            onTriggered: commands.workspace.chats.goForward()
        },
        Command {
            title: "Stop generation"
            keys: [CommandKeys.stop]
            present: commands.inCode
            enabled: commands.workspace.turn.isRunning
            worksUnderLayers: true
            onTriggered: commands.workspace.turn.stop()
        },
        Command {
            id: toggleSidebar
            title: "Toggle sidebar"
            keys: ["Ctrl+Alt+S"]
            enabled: commands.isReady
            onTriggered: commands.shown.sidebar = !commands.shown.sidebar
        }
    ]
    readonly property list<Command> windowItems: [
        Command {
            title: "Close window"
            keys: ["Ctrl+W"]
            onTriggered: commands.window.close()
        },
        Command {
            title: "Quit"
            keys: ["Ctrl+Q"]
            worksUnderLayers: true
            onTriggered: Qt.quit()
        }
    ]

    // These have buttons in the title line too.
    readonly property alias back: back
    readonly property alias forward: forward
    readonly property alias toggleSidebar: toggleSidebar
}
