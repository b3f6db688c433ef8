pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What has changed in the project, one file at a time, beside the tree of all changed files.
///
/// It keeps the focus of a control that is disabled, because in the composer the next Return would send the draft. So
/// what it hides is disabled too.
FocusScope {
    id: view

    required property Workspace workspace
    required property WebTab tab

    objectName: "changesTab"

    ChangesTabState {
        id: summary
        changes: view.workspace.changes
        tab: view.tab
        active: sight.isOnScreen
        narrow: view.width < 640
    }
    Sight {
        id: sight
    }
    Column {
        id: head
        width: view.width

        ChangesToolbar {
            width: parent.width
            changes: summary
            folder: view.workspace.project.folder
            onGitRequested: view.workspace.git.showGit()
        }
        Lazy {
            width: parent.width
            visible: active
            active: !summary.showsTree && view.tab.review.query !== ""
            sourceComponent: FilterRow {
                enabled: visible
                changes: summary
            }
        }
        Lazy {
            width: parent.width
            visible: active
            active: summary.isLarge
            sourceComponent: LargeChangeNotice {
                changes: summary
            }
        }
        Divider {
            width: parent.width
            visible: summary.isLoaded
        }
    }
    Lazy {
        y: head.height
        width: view.width
        height: view.height - y
        sourceComponent: !summary.isLoaded ? checking : summary.fileCount > 0 ? files : summary.failure ? failed : empty
    }
    Component {
        id: checking

        Item {
            WorkingText {
                anchors.centerIn: parent
                title: "Checking changes"
            }
        }
    }
    Component {
        id: empty

        EmptyState {
            objectName: "noChanges"
            title: summary.inWorkTree ? "No changes" : "No Git history in this folder"
        }
    }
    Component {
        id: failed

        ChangesFailure {
            text: summary.failure
        }
    }
    Component {
        id: files

        Item {
            id: area

            Lazy {
                width: tree.x
                height: area.height
                active: summary.selected !== undefined && !(summary.narrow && summary.showsTree)
                sourceComponent: ChangedFile {
                    changes: summary
                }
            }
            Lazy {
                id: tree
                x: area.width - width
                width: !active ? 0 : summary.narrow ? area.width : Math.round(Math.min(0.31 * area.width, 250))
                height: area.height
                active: summary.showsTree
                sourceComponent: ReviewTree {
                    enabled: visible
                    changes: summary
                }
            }
            Divider {
                x: tree.x - 1
                height: area.height
                visible: tree.active && !summary.narrow
            }
        }
    }
}
