pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The top row of the Changes tab. The narrower it is, the less it holds.
Item {
    id: bar

    required property ChangesTabState changes
    required property url folder

    readonly property WebTab tab: changes.tab

    signal gitRequested()

    implicitHeight: 46
    Accessible.role: Accessible.ToolBar
    Accessible.name: "Changes"

    RowLayout {
        x: 10
        width: bar.width - 2 * x
        height: bar.height
        spacing: 6

        FileHistoryButtons {
            tab: bar.tab
        }
        ComparisonButton {
            visible: bar.changes.isLoaded
            changes: bar.changes
            showsTitle: bar.width > 470
        }
        // It takes all spare room, so that the pill shrinks before anything else.
        Item {
            Layout.fillWidth: true
            implicitHeight: 32

            BranchPill {
                width: Math.min(implicitWidth, parent.width)
                visible: bar.width >= 620 && bar.changes.inWorkTree
                from: bar.changes.branch || "HEAD"
                to: bar.changes.comparisonName
            }
        }
        Box {
            implicitWidth: viewButtons.width
            implicitHeight: 32
            radius: 16
            color: Look.sheet

            Row {
                id: viewButtons
                padding: 3
                spacing: 4

                Glyph {
                    objectName: "refreshChanges"
                    radius: 13
                    iconName: "reload"
                    title: "Refresh changes"
                    onClicked: bar.tab.reloadContent()
                }
                Glyph {
                    objectName: "wrapChanges"
                    implicitWidth: 26
                    radius: 13
                    iconName: "textWrap"
                    title: "Wrap lines"
                    fill: bar.tab.review.wrap ? Look.selected : "transparent"
                    Accessible.selected: bar.tab.review.wrap
                    onClicked: bar.tab.review.wrap = !bar.tab.review.wrap
                }
            }
        }
        ChangesGitMenu {
            id: gitMenu
            visible: bar.width >= 720 && bar.changes.isLoaded
            changes: bar.changes
            folder: bar.folder
            onGitRequested: bar.gitRequested()
        }
        ResponseButton {
            objectName: "showGitFromChanges"
            visible: !gitMenu.visible
            padding: 6
            title: "Git"
            tip: "Stage, commit and sync"
            onClicked: bar.gitRequested()
        }
        Glyph {
            objectName: "toggleTree"
            implicitWidth: 32
            implicitHeight: 32
            enabled: bar.changes.fileCount > 0
            opacity: enabled ? 1 : Look.disabledOpacity
            radius: 16
            iconName: "folder01"
            title: "Show or hide changed files"
            fill: bar.changes.showsTree ? Look.selected : Look.sheet
            Accessible.selected: bar.changes.showsTree
            onClicked: bar.changes.toggleTree()
        }
    }
}
