import QtQuick
import Brindlark.Ui

/// What has gone wrong, until the user dismisses it.
Item {
    id: banner

    required property string error

    signal dismissed()

    implicitHeight: Math.max(Math.ceil(sentence.implicitHeight), dismiss.height) + 2 * Look.padding

    PlainText {
        id: sentence
        objectName: "error"
        x: Look.padding
        width: dismiss.x - Look.gap - x
        anchors.verticalCenter: parent.verticalCenter
        text: banner.error
        color: Look.orange
        maximumLineCount: 4
        elide: Text.ElideRight
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
    Glyph {
        id: dismiss
        objectName: "dismissError"
        x: parent.width - Look.padding - width
        anchors.verticalCenter: parent.verticalCenter
        iconName: "cancel01"
        title: "Dismiss"
        onClicked: banner.dismissed()
    }
}
