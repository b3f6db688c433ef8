import QtQuick
import Brindlark.Ui

/// The round button that leads to the end of the transcript.
Item {
    id: jump

    required property bool isShown

    signal clicked()

    width: 34
    height: 34
    visible: opacity > 0
    opacity: isShown ? 1 : 0

    Behavior on opacity {
        Ease {
            duration: Look.fadeTime
        }
    }
    Box {
        anchors.fill: parent
        radius: width / 2
        color: Look.sheet

        Shadow {
            radius: 17
            blur: 5
            offset: 0
            strength: 0.33
        }
        Box {
            anchors.fill: parent
            radius: width / 2
            color: "transparent"
            border.color: Look.hairline
        }
    }
    Glyph {
        objectName: "jumpToLatest"
        anchors.fill: parent
        anchors.margins: 2
        radius: 17
        iconName: "arrowDown02"
        title: "Jump to latest"
        onClicked: jump.clicked()
    }
}
