import QtQuick
import Brindlark.Ui

/// The icon of a kind of tool, in the middle of a cell that is 16 wide.
Item {
    id: cell

    /// The name of a ToolStep::Group.
    required property string group
    property bool reads: false

    readonly property var names: ({
        read: reads ? "book01" : "search01",
        edit: "pencilEdit01",
        command: "computerTerminal01",
        plan: "task01",
        other: "settings01"
    })

    width: 16
    height: 12

    Icon {
        x: 2
        name: cell.names[cell.group]
        size: 12
        color: Look.subtle
    }
}
