import QtQuick
import Brindlark.Ui

/// Drives what moves all the time. It stands still while animations are off or its window is out of sight.
Item {
    id: clock

    readonly property bool running: visible && !Motion.reduced && Window.visibility !== Window.Hidden
        && Window.visibility !== Window.Minimized

    /// About sixty times a second at most.
    signal ticked(real secondsPassed)

    FrameAnimation {
        property real sinceTick: 0

        running: clock.running
        onTriggered: {
            sinceTick += frameTime;
            // A fast screen asks more often than the eye needs. One of 60 Hz sometimes asks a little early.
            if (sinceTick < 0.0145)
                return;
            clock.ticked(sinceTick);
            sinceTick = 0;
        }
    }
}
