import QtQuick
import Brindlark.Ui

/// The mascot, which breathes, looks around and blinks from the moment it appears. It rests while nobody is there.
Mascot {
    id: mascot

    implicitWidth: 92
    implicitHeight: 92

    FrameClock {
        slow: mascot.onlyBreathes
        // Not with closed eyes or a sideways glance.
        paused: Motion.resting && mascot.seconds % 6 < 1.9
        onTicked: secondsPassed => mascot.seconds += secondsPassed
        onRunningChanged: if (!paused) mascot.seconds = 0
    }
}
