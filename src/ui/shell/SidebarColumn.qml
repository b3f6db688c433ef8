pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The sidebar on its grey ground, and the divider by which it is resized.
Item {
    id: column

    required property Workspace workspace
    required property real windowWidth

    /// Without the divider. A stored width that doesn't fit is shown narrower, and stays stored as it is.
    readonly property int sidebarWidth: constrained(liveWidth || workspace.preferences.sidebarWidth)
    // Both are 0 unless the divider is being dragged.
    property int dragOrigin: 0
    property int liveWidth: 0

    function constrained(wanted: real): int {
        const limit = windowWidth - (workspace.pane.isShown ? 714 : 550) - 1;
        return Math.max(220, Math.min(Math.round(wanted), 420, limit));
    }

    function endDrag() {
        dragOrigin = 0;
        liveWidth = 0;
    }

    width: sidebarWidth + 1

    Box {
        anchors.fill: parent
        color: Look.sidebar
    }
    TitleLine {
        width: parent.width
    }
    Lazy {
        objectName: "sidebar"
        width: column.sidebarWidth
        height: parent.height
        active: column.visible
        sourceComponent: Sidebar {
            workspace: column.workspace
        }
    }
    Box {
        x: column.sidebarWidth
        width: 1
        height: parent.height
        visible: divider.hovered || column.dragOrigin > 0
        color: Look.subtle
    }
    SplitHandle {
        id: divider
        objectName: "sidebarDivider"
        x: column.sidebarWidth - 4
        height: parent.height
        visible: column.workspace.window.sidebar
        title: "Sidebar width"
        tip: "Drag to resize sidebar or double-click to reset"
        onResized: distance => {
            column.dragOrigin = column.dragOrigin || column.sidebarWidth;
            column.liveWidth = column.constrained(column.dragOrigin + distance);
        }
        onFinished: {
            // Hiding the sidebar ends a drag too, and stores nothing.
            if (column.liveWidth > 0 && column.workspace.window.sidebar)
                column.workspace.preferences.sidebarWidth = column.liveWidth;
            column.endDrag();
        }
        onReset: {
            column.endDrag();
            column.workspace.preferences.sidebarWidth = 240;
        }
        onStepped: direction => {
            column.workspace.preferences.sidebarWidth = column.constrained(column.sidebarWidth + 10 * direction);
        }
    }
}
