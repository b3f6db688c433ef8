pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// One attachment: its picture, an empty square while it is being read, or else its name.
Item {
    id: chip

    /// A ShownSource.
    required property var item
    property bool removable: false

    readonly property bool isSquare: thumbnail.isValid || item.isPending

    signal opened()
    signal removed()
    signal tabbedTo()

    implicitWidth: isSquare ? 120 : Math.min(label.implicitWidth, 180) + 24
    implicitHeight: isSquare ? 120 : label.implicitHeight + 24
    Keys.onMenuPressed: if (removable) menu.openBelow(chip)

    HoverHandler {
        id: pointer
    }
    // Here, because a disabled button has no tooltip.
    Tip {
        text: removal.hovered ? "" : chip.item.name
    }
    ResponseButton {
        objectName: "chip " + title
        anchors.fill: parent
        enabled: thumbnail.isValid || !chip.item.isPending
        title: chip.item.name
        radius: chip.isSquare ? 11 : 10
        fill: thumbnail.isValid ? Look.canvas : Look.hover
        contentItem: null
        onClicked: chip.opened()
        onVisualFocusChanged: if (visualFocus) chip.tabbedTo()
    }
    Thumbnail {
        id: thumbnail
        anchors.fill: parent
        visible: isValid
        png: chip.item.thumbnail
        radius: 11

        Box {
            anchors.fill: parent
            radius: thumbnail.radius
            color: "transparent"
            border.color: Look.hairline
        }
    }
    IconLabel {
        id: label
        anchors.fill: parent
        anchors.margins: 12
        visible: !chip.isSquare
        title: chip.item.displayName
        iconName: chip.item.symbol
        // A file keeps its extension in sight.
        elide: chip.item.isLink ? Text.ElideRight : Text.ElideMiddle
    }
    MenuArea {
        id: menu
        visible: chip.removable

        PopupMenu {
            MenuRow {
                objectName: "removeAttachment"
                title: "Remove attachment"
                onTriggered: chip.removed()
            }
        }
    }
    BaseButton {
        id: removal
        objectName: "remove " + chip.item.name
        x: chip.width - width + 4
        y: -4
        width: 21
        height: 21
        radius: 10.5
        visible: chip.removable && (pointer.hovered || hovered || chip.item.isPending)
        title: "Remove " + chip.item.name
        tip: "Remove attachment"
        onClicked: chip.removed()

        Box {
            anchors.fill: cross
            radius: width / 2
            color: Look.sheet
        }
        Icon {
            id: cross
            x: 3
            y: 2
            name: "cancelCircle"
            size: 16
            color: Look.actionText
        }
    }
}
