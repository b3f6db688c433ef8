import QtQuick
import Brindlark.Ui

/// The user's avatar, and beside it the name of the account.
Item {
    id: label

    property alias title: name.title
    property alias color: name.color
    property alias font: name.font
    property real spacing: 7

    implicitWidth: name.x + name.implicitWidth
    implicitHeight: avatar.height

    Box {
        id: avatar
        y: Math.round((label.height - height) / 2)
        width: 19
        height: 19
        radius: width / 2
        color: Look.primaryButton

        Icon {
            anchors.centerIn: parent
            name: "user"
            size: 11
            color: Look.ink
        }
    }
    IconLabel {
        id: name
        x: avatar.width + label.spacing
        width: label.width - x
        height: label.height
        elide: Text.ElideMiddle
    }
}
