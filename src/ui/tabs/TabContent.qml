pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Chooses the view for what a tab shows. None of its properties changes while it lives.
Lazy {
    id: content

    required property Workspace workspace
    required property WebTab tab
    /// A TabPane.Kind.
    required property int kind
    /// Of a directory or a document.
    required property string path
    /// The project's folder, for the kinds that need it. Empty when it can't be used.
    required property string root

    sourceComponent: {
        if (kind === TabPane.Kind.start)
            return launcher;
        if (kind === TabPane.Kind.page)
            return browser;
        if (kind === TabPane.Kind.sideChat)
            return sideChat;
        if (root === "")
            return missingFolder;
        if (kind === TabPane.Kind.files || kind === TabPane.Kind.directory)
            return folder;
        if (kind === TabPane.Kind.document)
            return document;
        return changes;
    }

    Component {
        id: launcher

        TabLauncher {
            workspace: content.workspace
            tab: content.tab
        }
    }
    Component {
        id: browser

        BrowserPane {
            workspace: content.workspace
            tab: content.tab
        }
    }
    Component {
        id: sideChat

        SideChatPane {
            workspace: content.workspace
            tab: content.tab
        }
    }
    Component {
        id: changes

        ChangesTab {
            workspace: content.workspace
            tab: content.tab
        }
    }
    Component {
        id: missingFolder

        MissingFolder {
            workspace: content.workspace
            tab: content.tab
        }
    }
    Component {
        id: folder

        ProjectFiles {
            workspace: content.workspace
            tab: content.tab
        }
    }
    Component {
        id: document

        ProjectDocument {
            workspace: content.workspace
            tab: content.tab
        }
    }
}
