import QtQuick
import Brindlark.Ui

/// Drives what moves all the time. It stands still while paused, while animations are off, and while its window is out
/// of sight.
Sight {
    id: clock

    /// Ticks twenty times a second, for what moves by less than a pixel in that time. Each frame costs a millisecond,
    /// however little changes in it.
    property bool slow: false

    property bool paused: false
    readonly property bool running: isOnScreen && !Motion.reduced && !paused

    /// About sixty times a second at most.
    signal ticked(real secondsPassed)

    FrameAnimation {
        property real sinceTick: 0

        running: clock.running && !clock.slow
        onTriggered: {
            sinceTick += frameTime;
            // A fast screen asks more often than the eye needs. One of 60 Hz sometimes asks a little early.
            if (sinceTick < 0.0145)
                return;
            clock.ticked(sinceTick);
            sinceTick = 0;
        }
    }
    Timer {
        interval: 50
        repeat: true
        running: clock.running && clock.slow
        onTriggered: clock.ticked(interval / 1000)
    }
}
