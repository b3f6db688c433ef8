pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The selected file: a bar that names it, and below that its change.
Item {
    id: view

    required property ChangesTabState changes

    readonly property ShownChange diff: changes.diff
    /// A ChangeRow. It is gone a moment before this view.
    readonly property var file: changes.selected ?? {name: "", counted: false, plus: 0, minus: 0}

    RowLayout {
        id: bar
        x: 10
        width: view.width - 2 * x
        height: 38
        spacing: 6

        Item {
            Layout.fillWidth: true
            implicitHeight: jump.height

            JumpButton {
                id: jump
                room: parent.width
                changes: view.changes
                title: view.file.name
            }
        }
        ReviewCounts {
            visible: view.file.counted
            plus: view.file.plus
            minus: view.file.minus
        }
        FileArrows {
            visible: !view.changes.isLarge
            changes: view.changes
        }
        Glyph {
            objectName: "openChangedFile"
            iconName: "file02"
            title: "Open file"
            enabled: view.diff.canOpen
            opacity: enabled ? 1 : Look.disabledOpacity
            onClicked: view.changes.openFile()
        }
    }
    Divider {
        id: line
        y: bar.height
        width: view.width
    }
    Lazy {
        y: line.y + 1
        width: view.width
        height: view.height - y
        sourceComponent: view.diff.hasText ? patch : view.diff.failure ? failed : reading
    }
    Component {
        id: patch

        ReviewPatch {
            text: view.diff.text
            kind: view.diff.kind
            path: view.diff.path
            source: view.diff.source
            opensLines: view.diff.canOpen
            wrap: view.changes.tab.review.wrap
            returnRow: view.changes.returnRow(text)
            title: view.file.name
            onLineOpened: (row, number, code) => view.changes.openLine(row, number, code)
        }
    }
    Component {
        id: failed

        ChangesFailure {
            text: view.diff.failure
        }
    }
    Component {
        id: reading

        Item {
            WorkingText {
                anchors.centerIn: parent
                title: "Reading changes"
            }
        }
    }
}
