import QtQuick
import Brindlark.Ui

/// The mascot, which breathes, looks around and blinks from the moment it appears.
Mascot {
    id: mascot

    implicitWidth: 92
    implicitHeight: 92

    FrameClock {
        slow: mascot.onlyBreathes
        onTicked: secondsPassed => mascot.seconds += secondsPassed
        onRunningChanged: mascot.seconds = 0
    }
}
