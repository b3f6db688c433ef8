import QtQuick
import Brindlark.Ui

/// Rows of a menu that belong together, so that several menus can have them, or `visible` can hide them all.
Column {
    readonly property real widestRow: Math.max(0, ...shown().map(row => row.widestRow ?? row.implicitWidth))

    function shown() {
        return Array.from(children).filter(row => row.visible);
    }

    /// The rows that can be chosen, from top to bottom, also those of the groups within.
    function usableRows() {
        const usable = row => row.usableRows?.() ?? (row instanceof MenuRow && row.enabled ? [row] : []);
        return shown().reduce((rows, row) => rows.concat(usable(row)), []);
    }

    function hasIcons() {
        return shown().some(row => row.hasIcons?.() ?? Boolean(row.iconName));
    }

    function layOut(withIcons: bool) {
        for (const row of shown()) {
            row.layOut?.(withIcons);
            if (row instanceof MenuRow)
                row.leavesIconRoom = withIcons;
        }
        forceLayout();
    }

    width: parent?.width ?? 0
}
