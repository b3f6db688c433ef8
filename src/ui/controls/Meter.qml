import QtQuick
import Brindlark.Ui

/// How much of something there is, from 0 to 1.
Item {
    id: meter

    property real value: 0
    property color color: Look.primaryButton
    /// Its name for assistive technology.
    property string title

    implicitWidth: 120
    implicitHeight: 4
    Accessible.role: Accessible.ProgressBar
    Accessible.name: title

    Box {
        anchors.fill: parent
        radius: height / 2
        color: Look.selected
    }
    Box {
        width: meter.value > 0 ? Math.max(Math.round(Math.min(meter.value, 1) * meter.width), height) : 0
        height: meter.height
        radius: height / 2
        color: meter.color
    }
}
