import QtQuick
import Brindlark.Ui

/// Marks where a chat has moved to another project.
Item {
    id: divider

    required property string name
    required property string path

    readonly property real ruleWidth: label.x - 10

    implicitHeight: 14 + label.height

    Divider {
        anchors.verticalCenter: label.verticalCenter
        width: divider.ruleWidth
    }
    IconLabel {
        id: label
        x: Math.round((parent.width - width) / 2)
        y: 14
        width: Math.min(implicitWidth, parent.width - 2 * 10)
        title: divider.name
        iconName: "folder01"
        color: Look.subtle
        elide: Text.ElideMiddle
        Accessible.role: Accessible.StaticText
        Accessible.name: title

        Tip {
            text: divider.path
        }
    }
    Divider {
        anchors.right: parent.right
        anchors.verticalCenter: label.verticalCenter
        width: divider.ruleWidth
    }
}
