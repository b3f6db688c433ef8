pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The changed files by their folders, under the field that filters them.
Item {
    id: view

    required property ChangesTabState changes

    readonly property TabReview review: changes.tab.review

    function showSelection() {
        const row = tree.selectedRow();
        if (row >= 0)
            list.positionViewAtIndex(row, ListView.Contain);
        list.placedAt = list.contentY;
    }

    objectName: "changeTree"
    Component.onCompleted: showSelection()

    ChangeTree {
        id: tree
        changes: view.changes
        onSelectionMoved: view.showSelection()
    }
    Connections {
        target: view.review

        // Return chooses the first match, so that must be in sight.
        function onQueryChanged() {
            list.positionViewAtBeginning();
            if (view.review.query === "")
                view.showSelection();
        }
    }
    Box {
        id: filter
        x: 8
        y: 8
        width: view.width - 2 * x
        height: 28
        radius: 14
        color: "transparent"
        border.color: field.activeFocus ? Look.accent : Look.faded(Look.subtle, 0.35)

        RowLayout {
            x: 9
            width: filter.width - x - (clear.visible ? 3 : x)
            height: filter.height
            spacing: 6

            Icon {
                name: "search01"
                color: Look.subtle
            }
            LineField {
                id: field
                objectName: "fileFilter"
                Layout.fillWidth: true
                Layout.fillHeight: true
                plain: true
                placeholderText: "Filter files…"
                text: view.review.query
                onTextEdited: view.review.query = text
                onAccepted: tree.chooseFirst()
                Keys.onDownPressed: list.stepFocus(1)
                Keys.onEscapePressed: event => {
                    event.accepted = text !== "";
                    view.review.query = "";
                }
            }
            Glyph {
                id: clear
                objectName: "clearFilter"
                visible: view.review.query !== ""
                radius: 13
                iconName: "cancelCircle"
                title: "Clear filter"
                onClicked: {
                    if (activeFocus)
                        field.forceActiveFocus();
                    view.review.query = "";
                }
            }
        }
    }
    TreeRow {
        id: root
        objectName: "allFiles"
        y: filter.y + filter.height + 3
        title: "Changed files"
        isFolder: true
        isCollapsed: tree.isCollapsed
        onClicked: tree.toggle("")
    }
    RowList {
        id: list

        /// Any other `contentY` is the user's scrolling.
        property real placedAt: NaN

        objectName: "treeRows"
        y: root.y + root.height + 3
        width: view.width
        height: Math.max(view.height - y, 0)
        visible: !tree.isCollapsed
        topMargin: 2
        bottomMargin: 4
        currentIndex: -1
        model: tree.rows
        reuseItems: true
        Accessible.name: "Changed files"
        Keys.onUpPressed: list.stepFocus(-1)
        Keys.onDownPressed: list.stepFocus(1)
        onVisibleChanged: if (visible) view.showSelection()
        // The notice above takes its room a moment after the tree is made.
        onHeightChanged: if (contentY === placedAt) view.showSelection()
        delegate: TreeRow {
            required property int index
            required property string path
            required property string name
            required level
            required isFolder
            required isCollapsed
            required isNew
            required counted
            required plus
            required minus

            objectName: (isFolder ? "folder " : "file ") + path
            title: name
            tip: isFolder ? "" : path
            isSelected: !isFolder && path === view.review.selection
            onClicked: isFolder ? tree.toggle(path) : tree.choose(path)
            onVisualFocusChanged: if (visualFocus) list.positionViewAtIndex(index, ListView.Contain)
            // A row that waits to be reused would still be read out, and reached by Tab.
            ListView.onPooled: visible = false
            ListView.onReused: visible = true
        }
    }
    PlainText {
        y: list.y
        padding: Look.padding
        visible: list.visible && list.count === 0
        text: "No matching files"
        color: Look.subtle
    }
}
