pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The menu that leads to the Git panel, and copies what the Changes tab shows.
PillButton {
    id: button

    required property ChangesTabState changes
    required property url folder

    signal gitRequested()

    objectName: "gitMenu"
    implicitHeight: 32
    horizontalPadding: 11
    title: "Git"
    Accessible.role: Accessible.ButtonMenu
    onClicked: menu.openBelow(button)

    contentItem: RowLayout {
        spacing: 5

        PlainText {
            text: button.title
        }
        Icon {
            name: "arrowDown01"
            size: 11
        }
    }

    MenuArea {
        id: menu

        PopupMenu {
            alignment: Qt.AlignRight

            MenuRow {
                objectName: "openGitPanel"
                title: button.changes.inWorkTree ? "Stage, commit and sync…" : "Initialize repository…"
                onTriggered: button.gitRequested()
            }
            MenuDivider {}
            MenuRow {
                objectName: "copyBranch"
                title: "Copy branch name"
                enabled: button.changes.branch !== ""
                onTriggered: Desktop.copy(button.changes.branch)
            }
            MenuRow {
                objectName: "copyPaths"
                title: "Copy changed paths"
                enabled: button.changes.fileCount > 0
                onTriggered: Desktop.copy(button.changes.changedPaths())
            }
            MenuRow {
                objectName: "copyDiff"
                title: "Copy displayed diff"
                visible: button.changes.diff.hasText
                onTriggered: Desktop.copy(button.changes.diff.text)
            }
            MenuDivider {}
            MenuRow {
                title: "Show project in file manager"
                onTriggered: Desktop.openFolder(button.folder)
            }
        }
    }
}
