import QtQuick
import Brindlark.Ui

/// In place of a page, while a tab has none.
Box {
    objectName: "emptyPage"
    color: Look.ink

    Column {
        anchors.centerIn: parent
        width: parent.width - 2 * Look.padding

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: "globe02"
            size: 40
            color: Look.accent
        }
        PlainText {
            width: parent.width
            topPadding: 14
            text: "Open a website"
            font.pixelSize: 17
            horizontalAlignment: Text.AlignHCenter
        }
        PlainText {
            width: parent.width
            topPadding: 6
            text: "Enter a URL above, or open a link from Sources."
            color: Look.subtle
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
