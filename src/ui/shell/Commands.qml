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
    readonly property RightPane pane: workspace.pane
    /// The tab on the screen, for which the keys work as in a browser. Null when there is none.
    readonly property WebTab tab: inCode && !shown.showingAutomations && pane.isShown ? pane.tab : null
    /// The same tab, while Back and Forward belong to it.
    readonly property WebTab traveller: tab?.usesPaneHistory ? tab : null

    readonly property Command update: Command {
        title: commands.workspace.updates.menuTitle
        present: commands.workspace.updates.enabled
        enabled: !commands.workspace.updates.checking && !commands.workspace.updates.installing
        onTriggered: commands.workspace.updates.performAction()
    }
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
        },
        Command {
            title: "Clone repository…"
            present: commands.inCode
            enabled: commands.isReady && !commands.workspace.turn.isRunning
            onTriggered: commands.shown.cloning = true
        },
        Command {
            title: "Git…"
            keys: ["Ctrl+Shift+G"]
            present: commands.inCode
            enabled: commands.isReady && commands.workspace.project.hasFolder
            onTriggered: commands.workspace.git.showGit()
        },
        Command {
            title: "New tab"
            keys: [CommandKeys.newTab]
            present: commands.inCode
            enabled: commands.isReady
            onTriggered: commands.pane.newTab()
        }
    ]
    readonly property list<Command> viewItems: [
        Command {
            title: commands.pane.isShown && !commands.shown.showingAutomations ? "Hide right pane" : "Open right pane"
            keys: [CommandKeys.rightPane]
            present: commands.inCode
            enabled: commands.isReady
            onTriggered: commands.pane.toggleRightPane()
        },
        Command {
            title: "Search files or enter a URL"
            keys: [CommandKeys.address]
            present: commands.inCode
            enabled: commands.isReady
            onTriggered: commands.pane.requestAddress()
        },
        Command {
            title: "Next tab"
            keys: ["Ctrl+Tab"]
            present: commands.inCode
            enabled: commands.tab !== null
            repeats: true
            onTriggered: commands.pane.cycleTab(1)
        },
        Command {
            title: "Previous tab"
            keys: ["Ctrl+Shift+Tab"]
            present: commands.inCode
            enabled: commands.tab !== null
            repeats: true
            onTriggered: commands.pane.cycleTab(-1)
        },
        Command {
            title: "Show site preview"
            keys: ["Ctrl+Alt+P"]
            present: commands.inCode
            enabled: commands.isReady
            onTriggered: commands.workspace.preview.site.showSitePreview()
        },
        Command {
            title: "Search chats…"
            keys: ["Ctrl+K"]
            enabled: commands.isReady
            onTriggered: {
                if (commands.inCode)
                    commands.shown.searchOpen = true;
                else
                    commands.workspace.sideChats.conversations.openSearch();
            }
        },
        Command {
            title: commands.tab?.reloadTitle ?? ""
            keys: ["Ctrl+R"]
            present: title !== ""
            onTriggered: commands.tab.reloadContent()
        },
        Command {
            title: "Back"
            keys: [CommandKeys.back, "Alt+Left"]
            present: commands.inCode
            enabled: commands.traveller?.canGoBack ?? commands.back.enabled
            onTriggered: commands.traveller ? commands.traveller.travel(true) : commands.back.triggered()
        },
        Command {
            title: "Forward"
            keys: [CommandKeys.forward, "Alt+Right"]
            present: commands.inCode && !commands.shown.showingAutomations
            enabled: commands.traveller?.canGoForward ?? commands.forward.enabled
            onTriggered: commands.traveller ? commands.traveller.travel(false) : commands.forward.triggered()
        },
        Command {
            title: "Stop generation"
            keys: [CommandKeys.stop]
            enabled: !commands.inCode || commands.workspace.turn.isRunning
            worksUnderLayers: true
            onTriggered: commands.inCode ? commands.workspace.turn.interrupt() : commands.workspace.sideChats.chatSession.stop()
        },
        Command {
            title: "Toggle changes"
            keys: ["Ctrl+Alt+I"]
            present: commands.inCode
            enabled: commands.isReady
            onTriggered: commands.pane.toggleChanges()
        },
        Command {
            title: "Account settings…"
            keys: [CommandKeys.settings]
            enabled: commands.isReady
            // The footer's popup names these keys.
            worksUnderLayers: Popups.count === 1
                && (commands.shown.showAccount || commands.shown.footerMenu !== WindowState.FooterMenu.none)
            onTriggered: commands.shown.settings(WindowState.SettingsPage.general)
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
            title: "Close tab"
            keys: [CommandKeys.closeTab]
            present: commands.tab !== null
            onTriggered: commands.pane.closeTab(commands.tab)
        },
        Command {
            title: "Close window"
            keys: commands.tab ? [] : [CommandKeys.closeTab]
            onTriggered: commands.window.close()
        },
        Command {
            title: "Quit"
            keys: ["Ctrl+Q"]
            worksUnderLayers: true
            onTriggered: commands.workspace.chats.quit()
        }
    ]

    // The buttons of the title line. These two always walk the history of the chats.
    readonly property Command back: Command {
        title: "Back"
        enabled: commands.shown.showingAutomations || commands.workspace.chats.canGoBack
        onTriggered: commands.workspace.chats.goBack()
    }
    readonly property Command forward: Command {
        title: "Forward"
        enabled: !commands.shown.showingAutomations && commands.workspace.chats.canGoForward
        onTriggered: commands.workspace.chats.goForward()
    }
    readonly property alias toggleSidebar: toggleSidebar
}
