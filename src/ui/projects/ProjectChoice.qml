import QtQuick
import Brindlark.Ui

/// One project in the picker's list. The keys stay with the search field, which moves the highlight.
BaseButton {
    id: row

    required property url folder
    required property string name
    required property string detail
    required property bool isCurrent
    required property bool isHighlighted

    /// `place` is in the window's coordinates.
    signal pointedAt(point place)

    objectName: "choice " + title
    horizontalPadding: 9
    radius: 11
    focusPolicy: Qt.NoFocus
    title: detail === "" ? name : `${name}, ${detail}`
    tip: Desktop.path(folder)
    Accessible.role: Accessible.ListItem
    Accessible.selected: isHighlighted
    Accessible.checked: isCurrent

    background: Box {
        visible: row.isHighlighted
        radius: row.radius
        color: Look.selected
    }
    contentItem: Item {
        id: content

        readonly property real room: width - (row.isCurrent ? tick.width + 16 : 9)

        IconLabel {
            iconName: "folder01"
            height: parent.height
            color: Look.actionText
        }
        IconLabel {
            id: nameLabel
            x: 14 + 7
            width: Math.min(implicitWidth, content.room - x)
            height: parent.height
            title: row.name
            elide: Text.ElideMiddle
        }
        IconLabel {
            x: nameLabel.x + nameLabel.width + 4
            width: content.room - x
            height: parent.height
            visible: width > 16
            title: row.detail
            color: Look.subtle
            elide: Text.ElideMiddle
        }
        IconLabel {
            id: tick
            anchors.right: parent.right
            height: parent.height
            visible: row.isCurrent
            iconName: "tick02"
            color: Look.accent
        }
    }

    HoverHandler {
        onPointChanged: if (hovered) row.pointedAt(point.scenePosition)
    }
}
