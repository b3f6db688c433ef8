import QtQuick
import Brindlark.Ui

/// Turns while something takes an unknown time.
Arc {
    id: spinner

    property real size: 14

    implicitWidth: size
    implicitHeight: size
    color: Look.subtle
    share: 0.75
    Accessible.role: Accessible.Indicator
    Accessible.name: "Busy"

    FrameClock {
        onTicked: secondsPassed => spinner.angle = (spinner.angle + 400 * secondsPassed) % 360
    }
}
