pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// One scheduled task in the list, with the menu of what can be done with it.
Item {
    id: row

    required property var model
    required property string name
    required property string nextRun
    required property string frequency
    required property bool paused
    required property bool hasResult
    required property string tip

    /// At the left and at the right.
    property int margin
    /// Next run and frequency stand under the name, not in columns.
    property bool compact
    property int nextRunWidth
    property int scheduleWidth

    signal editRequested()
    signal resultRequested()
    signal toggleRequested()
    signal deleteRequested()
    /// One of its buttons has got the keyboard focus.
    signal reached()

    function iconOf(frequency: string): string {
        const icons = {Once: "calendar01", Hourly: "clock01", Daily: "sun01", Weekdays: "briefcase01"};
        return icons[frequency] ?? "calendarClock";
    }

    height: 60
    // A row that waits to be used again must not act on the next task that it gets.
    onVisibleChanged: if (menu.isOpen) menu.shown.close()

    component Cell: PlainText {
        color: Look.subtle
        wrapMode: Text.NoWrap
        maximumLineCount: 1
        elide: Text.ElideRight
    }

    ResponseButton {
        id: task
        objectName: "task " + row.name
        x: row.margin
        width: row.width - 2 * row.margin - 30
        height: 59
        title: row.name
        tip: row.tip
        Accessible.description: `${row.nextRun}, ${row.frequency}`
        onClicked: row.editRequested()
        onActiveFocusChanged: if (activeFocus) row.reached()

        contentItem: Item {
            Icon {
                x: 20
                y: 22
                name: row.iconOf(row.frequency)
                color: row.paused ? Look.subtle : Look.accent
            }
            Cell {
                id: title
                x: 55
                y: Math.round((task.height - height - (row.compact ? 4 + when.height : 0)) / 2)
                width: (row.compact ? task.width : when.x) - 14 - x
                text: row.name
                color: Look.foreground
            }
            Cell {
                id: when
                x: row.compact ? title.x : task.width - row.scheduleWidth - row.nextRunWidth
                y: row.compact ? title.y + title.height + 4 : title.y
                width: row.compact ? title.width : row.nextRunWidth - 6
                text: row.compact ? `${row.nextRun}  ·  ${row.frequency}` : row.nextRun
            }
            Cell {
                x: task.width - row.scheduleWidth
                y: title.y
                width: row.scheduleWidth
                visible: !row.compact
                text: row.frequency
            }
        }
    }
    Glyph {
        id: actions
        objectName: "actions " + row.name
        x: task.x + task.width + 1
        y: 14
        width: 28
        height: 30
        iconName: "moreHorizontal"
        title: "Actions for " + row.name
        tip: ""
        color: Look.foreground
        onClicked: menu.openBelow(actions)
        onActiveFocusChanged: if (activeFocus) row.reached()
    }
    Divider {
        x: row.margin
        y: task.height
        width: row.width - 2 * row.margin
    }
    MenuArea {
        id: menu

        PopupMenu {
            MenuRow {
                objectName: "openLatestChat"
                visible: row.hasResult
                title: "Open latest chat"
                onTriggered: row.resultRequested()
            }
            MenuRow {
                title: "Edit…"
                onTriggered: row.editRequested()
            }
            MenuRow {
                objectName: "toggleTask"
                title: row.paused ? "Resume" : "Pause"
                onTriggered: row.toggleRequested()
            }
            MenuDivider {}
            MenuRow {
                objectName: "deleteTask"
                title: "Delete…"
                destructive: true
                onTriggered: row.deleteRequested()
            }
        }
    }
}
