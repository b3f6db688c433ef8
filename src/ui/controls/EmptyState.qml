import QtQuick
import Brindlark.Ui

/// Says in the middle of its room why a list is empty.
Item {
    id: empty

    property string iconName
    property string title

    implicitWidth: line.implicitWidth + 2 * Look.padding
    implicitHeight: column.height
    Accessible.role: Accessible.StaticText
    Accessible.name: title

    Column {
        id: column
        anchors.centerIn: parent
        width: parent.width - 2 * Look.padding
        spacing: 10

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: name !== ""
            name: empty.iconName
            size: 28
            color: Look.subtle
        }
        PlainText {
            id: line
            width: parent.width
            text: empty.title
            color: Look.subtle
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
