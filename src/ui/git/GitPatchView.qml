pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The patch of one file below its path. For a commit the path is a menu of all files that it has changed.
Item {
    id: view

    required property GitPatch patch
    required property bool wrap
    /// Nothing is being read now.
    required property bool waits

    readonly property var paths: Array.from(patch.paths)

    signal wrapToggled()

    Item {
        id: header
        x: 10
        width: view.width - 20
        height: 41

        GitMenuButton {
            objectName: "changedFiles"
            x: -leftPadding
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, wrapButton.x - 4)
            visible: view.paths.length > 0
            bordered: false
            title: view.patch.path
            tip: "Changed files"

            PopupMenu {
                MenuList {
                    titles: view.paths
                    tickedIndex: view.patch.chosenIndex
                    onChosen: index => view.patch.choose(index)
                }
            }
        }
        IconLabel {
            objectName: "patchPath"
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, wrapButton.x - 4)
            visible: view.paths.length === 0
            title: view.patch.path
            elide: Text.ElideMiddle
            Accessible.role: Accessible.StaticText
            Accessible.name: title

            Tip {
                text: view.patch.path
            }
        }
        Glyph {
            id: wrapButton
            objectName: title
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            radius: 6
            iconName: "textWrap"
            title: "Wrap lines"
            fill: view.wrap ? Look.selected : "transparent"
            Accessible.selected: view.wrap
            onClicked: view.wrapToggled()
        }
    }
    Divider {
        id: divider
        y: header.height
        width: view.width
    }
    Item {
        y: divider.y + 1
        width: view.width
        height: view.height - y

        GitFailure {
            anchors.centerIn: parent
            width: parent.width - 2 * Look.padding
            height: Math.min(implicitHeight, parent.height - 2 * Look.padding)
            visible: text !== ""
            text: view.patch.failure
            horizontalAlignment: Text.AlignHCenter
        }
        Lazy {
            anchors.centerIn: parent
            active: view.visible && view.patch.isReading && !view.waits
            sourceComponent: WorkingText {
                objectName: title
                title: "Reading changes"

                FadeIn on opacity {}
            }
        }
        EmptyState {
            objectName: title
            anchors.fill: parent
            visible: !view.patch.isReading && view.patch.failure === "" && view.patch.text === ""
            title: "No textual changes"
        }
        Lazy {
            anchors.fill: parent
            active: view.patch.text !== ""
            sourceComponent: ReviewPatch {
                text: view.patch.text
                kind: FileKind.Tracked
                path: view.patch.path
                wrap: view.wrap
            }
        }
    }
}
