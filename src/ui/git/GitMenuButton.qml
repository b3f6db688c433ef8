import QtQuick
import Brindlark.Ui

/// A title with an arrow, which opens the menu within it.
ResponseButton {
    id: button

    default property alias menu: area.menu
    property bool bordered: true

    implicitHeight: 28
    leftPadding: bordered ? 10 : 4
    rightPadding: leftPadding + 18
    radius: 7
    centred: false
    elide: Text.ElideMiddle
    opacity: enabled ? 1 : Look.disabledOpacity
    Accessible.role: Accessible.ButtonMenu
    onClicked: area.openBelow(button)
    Keys.onDownPressed: area.openBelow(button)

    DimsLate on opacity {}

    data: [
        Box {
            anchors.fill: parent
            visible: button.bordered
            radius: button.radius
            color: "transparent"
            border.color: Look.edge
        },
        Icon {
            x: button.width - width - button.leftPadding + 2
            anchors.verticalCenter: parent.verticalCenter
            name: "arrowDown01"
            color: Look.subtle
        },
        MenuArea {
            id: area
        }
    ]
}
