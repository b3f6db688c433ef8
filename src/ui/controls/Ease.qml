import QtQuick
import Brindlark.Ui

/// How things move here, quick at first and without overshoot: `Behavior on width { Ease {} }`.
NumberAnimation {
    duration: Look.layoutTime
    easing.type: Easing.OutCubic
}
