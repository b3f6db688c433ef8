import QtQuick
import Brindlark.Ui

/// The ground of a floating panel, with its border and its shadow.
Box {
    id: surface

    property color borderColor: Look.hairline
    property alias shadow: shadow

    radius: 16
    color: Look.canvas

    Shadow {
        id: shadow
        radius: surface.radius
    }
    // Not the surface's own border, which would let the shadow shine through.
    Box {
        anchors.fill: parent
        radius: surface.radius
        color: "transparent"
        border.color: surface.borderColor
    }
}
