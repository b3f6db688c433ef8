pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The changed files or the commits at the left, and the patch of the chosen one at the right.
Item {
    id: view

    required property GitReview review
    /// Nothing is read before the agent has ended its turn.
    required property bool waits

    Segments {
        id: modes
        x: 8
        y: 8
        width: divider.x - 16
        title: "Review"
        titles: ["Changes", "History"]
        currentIndex: view.review.history ? 1 : 0
        onChosen: index => view.review.history = index === 1

        DimsLate on opacity {}
    }
    List {
        id: changes
        objectName: "gitChanges"
        visible: !view.review.history
        model: view.review.changes
        reuseItems: true
        Accessible.name: "Changes"
        delegate: GitFileRow {
            required property int index

            x: 8
            width: changes.width - 16
            isCurrent: index === view.review.currentRow
            // A row that waits to be reused would still be read out, and reached by Tab.
            ListView.onPooled: visible = false
            ListView.onReused: visible = true
            onChosen: view.review.select(index)
            onTabbedTo: changes.positionViewAtIndex(index, ListView.Contain)
            onMoveRequested: {
                // The button that undoes the click often comes to lie in the same place.
                SecondPresses.noteChange();
                view.review.move(index);
            }
        }
    }
    List {
        id: commits
        objectName: "gitHistory"
        visible: view.review.history
        model: visible ? view.review.commits : null
        Accessible.name: "History"
        delegate: GitCommitRow {
            required property int index

            x: 8
            width: commits.width - 16
            isCurrent: index === view.review.currentRow
            focusPolicy: isCurrent ? Qt.TabFocus : Qt.NoFocus
            onClicked: view.review.select(index)
            onVisualFocusChanged: if (visualFocus) commits.positionViewAtIndex(index, ListView.Contain)
        }
    }
    Divider {
        id: divider
        x: 230
        height: view.height
    }
    Item {
        x: divider.x + 1
        width: view.width - x
        height: view.height

        GitPatchView {
            anchors.fill: parent
            visible: view.review.currentRow >= 0
            patch: view.review.patch
            waits: view.waits
            wrap: view.review.wrap
            onWrapToggled: view.review.wrap = !view.review.wrap
        }
        EmptyState {
            objectName: "nothingToReview"
            anchors.fill: parent
            visible: view.review.currentRow < 0
            title: view.review.history ? "No commits yet" : "Working tree clean"
        }
    }
    // Items clip only to rectangles, so the corners are painted over.
    Item {
        anchors.fill: parent
        clip: true

        Box {
            anchors.fill: parent
            anchors.margins: -border.width
            radius: outline.radius + border.width
            color: "transparent"
            border.width: 6
            border.color: Look.ink
        }
    }
    Box {
        id: outline
        anchors.fill: parent
        radius: 12
        color: "transparent"
        border.color: Look.hairline
    }

    component List: RowList {
        function step(by: int) {
            // Once a file was staged by its button, the focus stands on the next one, which is not the selected file.
            const focused = Window.activeFocusItem.mapToItem(contentItem, 0, 1);
            view.review.step(indexAt(width / 2, focused.y), by);
            positionViewAtIndex(view.review.currentRow, ListView.Contain);
            const row = itemAtIndex(view.review.currentRow);
            (row as GitFileRow)?.takeFocus();
            (row as GitCommitRow)?.takeFocus();
        }

        y: modes.y + modes.height + 12
        width: divider.x
        height: view.height - y - 1
        spacing: 3
        bottomMargin: 8
        Keys.onUpPressed: step(-1)
        Keys.onDownPressed: step(1)
    }
}
