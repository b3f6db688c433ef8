import QtQuick
import Brindlark.Ui

/// One line that fades out at its end when it does not fit. The tooltip has all of it.
Item {
    id: title

    property string name
    property alias tip: tooltip.text
    property alias font: line.font
    property alias color: line.color
    /// The opaque colour behind it. The fade is painted over the text, since a mask needs a graphics card.
    property color ground: Look.canvas

    /// In Arabic or Hebrew, which Qt puts at the right unless told otherwise, the end is at the left.
    readonly property bool runsLeft: line.horizontalAlignment === Text.AlignRight

    implicitWidth: Math.ceil(line.implicitWidth)
    implicitHeight: Math.ceil(line.implicitHeight)
    clip: implicitWidth > width

    PlainText {
        id: line
        x: title.clip && title.runsLeft ? title.width - width : 0
        anchors.verticalCenter: parent.verticalCenter
        text: title.name.replace(/\s+/g, " ")
        wrapMode: Text.NoWrap
        horizontalAlignment: undefined
    }
    Rectangle {
        // One more than the title: at a scale of 1.25 the clip can show part of a pixel beside it.
        x: title.runsLeft ? -1 : title.width - width + 1
        anchors.verticalCenter: parent.verticalCenter
        width: 24
        height: 22
        visible: title.clip
        rotation: title.runsLeft ? 180 : 0
        gradient: Gradient {
            orientation: Gradient.Horizontal

            GradientStop { position: 0; color: Look.faded(title.ground, 0) }
            GradientStop { position: 1; color: title.ground }
        }
    }
    Tip {
        id: tooltip
        text: title.name
    }
}
