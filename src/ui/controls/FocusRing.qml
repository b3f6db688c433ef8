import QtQuick
import Brindlark.Ui

/// The ring around its parent that shows the keyboard focus. `radius` is that of the parent's corners.
Item {
    id: ring

    property real radius: 7

    anchors.fill: parent
    z: 1

    Box {
        anchors.fill: parent
        anchors.margins: -2
        radius: ring.radius + 2
        color: "transparent"
        border.width: 2
        border.color: Look.faded(Look.accent, 0.5)
    }
}
