import QtQuick

/// `DimsLate on opacity {}`. Most of Git's actions take a moment, for which all controls would blink.
Behavior {
    id: behavior

    SequentialAnimation {
        PauseAnimation {
            duration: behavior.targetValue < 1 ? 200 : 0
        }
        PropertyAction {}
    }
}
