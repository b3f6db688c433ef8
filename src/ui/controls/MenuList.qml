pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// Rows of a menu, one for each of `titles`. There may be thousands: only those in sight are made.
Item {
    id: list

    property var titles: []
    /// One for each title, or none.
    property var iconNames: []
    property int tickedIndex: -1
    property int disabledIndex: -1

    readonly property int count: titles.length
    readonly property int rowHeight: 28
    /// The item that scrolls the menu, and how far that has moved this list above its upper edge.
    readonly property var scrolled: {
        let item = list, hidden = 0;
        for (; item && !(item instanceof Flickable); item = item.parent)
            hidden -= item.y;
        return {view: item, hidden: hidden};
    }
    readonly property int madeCount: Math.min(count, Math.ceil(Window.height / rowHeight) + 1)
    readonly property int firstMade: Math.max(Math.min(Math.floor(scrolled.hidden / rowHeight), count - madeCount), 0)
    readonly property real widestRow: {
        // Measuring every title would take longer than all the rest.
        const all = Array.from(titles);
        const mostLetters = all.reduce((most, title) => Math.max(most, title.length), 0);
        const longest = all.filter(title => title.length > mostLetters - 4).slice(0, 40);
        const widestTitle = Math.max(0, ...longest.map(title => metrics.advanceWidth(title)));
        return Math.ceil(widestTitle) + bare.implicitWidth;
    }

    signal chosen(int index)

    /// In place of the rows, which mostly don't exist: as much of each as PopupMenu needs for its keys.
    function usableRows() {
        const lit = Array.from(children).find(row => row.activeFocus)?.titleIndex;
        return Array.from(titles, (title, index) => ({
            title: title,
            activeFocus: index === lit,
            bringInSight: () => bringInSight(index)
        })).filter((row, index) => index !== disabledIndex);
    }

    function bringInSight(index: int): Item {
        const top = index * rowHeight - scrolled.hidden;
        scrolled.view.contentY += Math.min(Math.max(top + rowHeight - scrolled.view.height, 0), top);
        return rows.itemAt(index % madeCount);
    }

    width: parent?.width ?? 0
    height: count * rowHeight

    FontMetrics {
        id: metrics
        font: Look.controlFont
    }
    // The room that a row needs beside its title.
    MenuRow {
        id: bare
        visible: false
        title: " "
        iconName: Array.from(list.iconNames).find(name => name) ?? ""
        ticked: list.tickedIndex >= 0
    }
    Repeater {
        id: rows
        model: list.madeCount

        MenuRow {
            required property int index
            /// A row that scrolls out at one end comes in at the other, with another title.
            readonly property int titleIndex: index + Math.ceil((list.firstMade - index) / rows.count) * rows.count

            objectName: "choose " + title
            y: titleIndex * list.rowHeight
            enabled: titleIndex !== list.disabledIndex
            title: list.titles[titleIndex] ?? ""
            iconName: list.iconNames[titleIndex] ?? ""
            ticked: titleIndex === list.tickedIndex
            onTitleIndexChanged: if (activeFocus) list.scrolled.view.forceActiveFocus()
            onTriggered: list.chosen(titleIndex)
        }
    }
}
