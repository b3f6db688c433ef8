pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The top of the Git panel: the folder, its branch, and what is being done.
RowLayout {
    id: header

    required property GitPanelState git

    signal closeRequested()

    spacing: 10

    Icon {
        name: "gitBranch"
    }
    IconLabel {
        Layout.fillWidth: true
        Layout.maximumWidth: implicitWidth
        Layout.preferredHeight: 28
        title: header.git.folder.split("/").pop()
        font: Look.brandFont
        Accessible.role: Accessible.Heading
        Accessible.name: title

        Tip {
            text: header.git.folder
        }
    }
    GitMenuButton {
        objectName: "branchMenu"
        Layout.maximumWidth: 200
        visible: header.git.initialized
        enabled: header.git.canAct
        title: header.git.branch || "Detached HEAD"
        Accessible.description: "Branch"

        PopupMenu {
            MenuRow {
                objectName: title
                enabled: header.git.hasCommits
                title: "New branch…"
                onTriggered: header.git.forms.shown = GitForms.Kind.branch
            }
            SubMenu {
                objectName: title
                visible: header.git.remoteBranches.length > 0
                title: "Track remote branch"

                MenuList {
                    titles: header.git.remoteBranches
                    onChosen: index => header.git.trackBranch(titles[index])
                }
            }
            MenuDivider {
                visible: header.git.branches.length > 0
            }
            MenuList {
                titles: header.git.branches
                disabledIndex: titles.indexOf(header.git.branch)
                onChosen: index => header.git.switchBranch(titles[index])
            }
        }
    }
    Item {
        id: room
        Layout.fillWidth: true

        // Not in the layout itself, which may not look again at what appears before the panel's first frame.
        Lazy {
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            active: header.git.busy
            sourceComponent: WorkingText {
                objectName: "gitWorking"
                width: Math.min(implicitWidth, room.width, 240)
                title: header.git.status

                FadeIn on opacity {}
            }
        }
    }
    HeaderGlyph {
        enabled: !header.git.busy
        iconName: "reload"
        title: "Refresh repository"
        onClicked: header.git.refresh()
    }
    HeaderGlyph {
        enabled: header.git.canClose
        iconName: "cancel01"
        title: "Close Git"
        onClicked: header.closeRequested()
    }

    component HeaderGlyph: Glyph {
        objectName: title
        opacity: enabled ? 1 : Look.disabledOpacity

        DimsLate on opacity {}
    }
}
