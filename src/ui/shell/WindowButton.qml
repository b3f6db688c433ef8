import QtQuick
import Brindlark.Ui

/// A grey disc of the title line. Its children are the sign on it.
BaseButton {
    id: button

    default property alias sign: disc.data

    width: 20
    height: 20
    radius: 10
    tip: title
    background: Item {
        Box {
            id: disc
            anchors.centerIn: parent
            width: 12
            height: 12
            radius: 6
            color: Qt.tint(Look.selected, Look.faded(Look.foreground, button.down ? 0.26 : button.hovered ? 0.18 : 0.08))
        }
    }
}
