import QtQuick
import Brindlark.Ui

/// An icon and one line of text in one colour. Either may be missing.
Item {
    id: label

    property string title
    property string iconName
    property real iconSize: 14
    /// The icon stands in the middle of this width, so that the titles of rows with different icons are in line.
    property real iconWidth: iconSize
    /// Leaves this width free without an icon, too.
    property bool leavesIconRoom: false
    property color color: Look.foreground
    property alias font: line.font
    property alias elide: line.elide
    property real spacing: 6
    /// Stands in the middle of a width that is more than it needs, not at the left.
    property bool centred: false

    readonly property real iconRoom: iconName === "" && !leavesIconRoom ? 0 : iconWidth + (title === "" ? 0 : spacing)

    implicitWidth: iconRoom + Math.ceil(line.implicitWidth)
    implicitHeight: Math.max(iconName === "" ? 0 : iconSize, title === "" ? 0 : Math.ceil(line.implicitHeight))
    baselineOffset: line.y + line.baselineOffset

    Icon {
        id: icon
        x: label.centred ? Math.max(Math.round((label.width - label.implicitWidth) / 2), 0) : 0
        y: Math.round((label.height - height) / 2)
        name: label.iconName
        width: label.iconWidth
        size: label.iconSize
        fillMode: Image.PreserveAspectFit
        color: label.color
    }
    PlainText {
        id: line
        x: icon.x + label.iconRoom
        y: Math.round((label.height - height) / 2)
        width: label.width - label.iconRoom
        text: label.title
        color: label.color
        wrapMode: Text.NoWrap
        maximumLineCount: 1
        elide: Text.ElideRight
    }
}
