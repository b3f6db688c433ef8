import QtQuick
import Brindlark.Ui

/// The first button of a composer's tool row. It opens the PopupMenu that stands in it.
Glyph {
    id: button

    default property alias menu: opener.menu

    objectName: "plusButton"
    implicitWidth: 28
    implicitHeight: 28
    radius: 14
    iconName: "plusSign"
    size: 16
    color: "black"
    onClicked: opener.openBelow(button)

    data: MenuArea {
        id: opener
    }
}
