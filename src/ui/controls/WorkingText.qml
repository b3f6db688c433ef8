import QtQuick
import Brindlark.Ui

/// Says what is being worked on, in letters that shimmer.
ShimmeringText {
    id: label

    font: Look.controlFont
    dark: Look.foreground
    light: Look.subtle
    shimmering: !Motion.reduced
    Accessible.role: Accessible.StaticText
    Accessible.name: title

    FrameClock {
        visible: label.shimmering
        onTicked: label.update()
    }
}
