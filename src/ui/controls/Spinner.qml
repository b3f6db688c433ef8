import QtQuick
import Brindlark.Ui

/// Turns while something takes an unknown time.
Arc {
    id: spinner

    property real size: 14

    implicitWidth: size
    implicitHeight: size
    color: Look.subtle
    Accessible.role: Accessible.Indicator
    Accessible.name: "Busy"

    NumberAnimation on angle {
        running: spinner.visible && !Motion.reduced && spinner.Window.visibility !== Window.Hidden
        from: 0
        to: 360
        duration: 900
        loops: Animation.Infinite
    }
}
