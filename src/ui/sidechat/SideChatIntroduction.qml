import QtQuick
import Brindlark.Ui

/// Says what the side chat of a tab is, until it has lines.
Column {
    spacing: 10

    Box {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 32
        height: 32
        radius: 8
        color: Look.primaryButton

        Icon {
            anchors.centerIn: parent
            name: "bubbleChatAdd"
            size: 18
            color: Look.ink
        }
    }
    PlainText {
        width: parent.width
        text: "Side chat"
        font: Look.brandFont
        horizontalAlignment: Text.AlignHCenter
    }
    PlainText {
        objectName: "sideChatIntroduction"
        width: parent.width
        text: "Separate from your project, without file access."
        color: Look.subtle
        horizontalAlignment: Text.AlignHCenter
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
}
