import QtQuick
import Brindlark.Ui

/// One choice of a menu. The menu closes after `triggered`.
BaseButton {
    id: row

    property string iconName
    /// Another row of the menu has an icon. The titles stand in line.
    property bool leavesIconRoom: false
    /// Shows a tick at the right.
    property bool ticked: false
    /// The keys that do the same, as they are shown.
    property string shortcut
    property bool destructive: false
    /// The icon at the right.
    property string mark: ticked ? "tick02" : ""
    property bool isLit: activeFocus
    /// False for a row that leads on, and so leaves its menu open.
    property bool closesMenu: true

    signal triggered()

    width: parent?.width ?? 0
    implicitHeight: 28
    horizontalPadding: 9
    radius: 6
    focusPolicy: Qt.NoFocus
    opacity: enabled ? 1 : Look.disabledOpacity
    Accessible.role: Accessible.MenuItem
    Accessible.selected: ticked
    onHoveredChanged: if (hovered && enabled) forceActiveFocus(Qt.MouseFocusReason)
    onClicked: closesMenu ? Popups.choose(row) : triggered()

    background: Box {
        visible: row.isLit
        radius: row.radius
        color: Look.selected
    }
    contentItem: Item {
        implicitWidth: label.implicitWidth + end.room

        IconLabel {
            id: label
            width: parent.width - end.room
            height: parent.height
            title: row.title
            iconName: row.iconName
            leavesIconRoom: row.leavesIconRoom
            spacing: Look.gap
            font: row.font
            color: row.destructive ? Look.removed : Look.foreground
            elide: Text.ElideMiddle
        }
        IconLabel {
            id: end

            readonly property real room: implicitWidth > 0 ? implicitWidth + 24 : 0

            anchors.right: parent.right
            height: parent.height
            title: row.shortcut
            iconName: row.mark
            font: Look.detailFont
            color: row.ticked ? Look.foreground : Look.subtle
        }
    }
}
