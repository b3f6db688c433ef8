import QtQuick
import Brindlark.Ui

/// A folder or a changed file in the tree. One row is both in turn, when the list is filtered or folded.
ResponseButton {
    id: row

    property int level: 0
    property bool isFolder: false
    property bool isCollapsed: false
    property bool isSelected: false
    property bool isNew: false
    property bool counted: false
    property int plus: 0
    property int minus: 0

    x: 4 + 10 * Math.min(level, 4)
    width: (parent?.width ?? 0) - x - 4
    height: 28
    horizontalPadding: 5
    radius: 6
    color: isFolder ? Look.foreground : isNew ? Look.added : Look.accent
    fill: isSelected ? Look.selected : "transparent"
    Accessible.role: Accessible.TreeItem
    Accessible.selected: isSelected

    // No layout, which would cost a filter's key more than a frame.
    contentItem: Item {
        Icon {
            y: 10
            visible: row.isFolder
            name: row.isCollapsed ? "arrowRight01" : "arrowDown01"
            size: 9
            color: Look.subtle
        }
        ProjectFileIcon {
            y: 7
            visible: !row.isFolder
            file: row.title
        }
        PlainText {
            x: row.isFolder ? 16 : 21
            width: (row.isFolder ? parent.width : (counts.visible ? counts.x : mark.x) - 5) - x
            height: parent.height
            text: row.title
            color: row.color
            wrapMode: Text.NoWrap
            elide: row.isFolder ? Text.ElideRight : Text.ElideMiddle
            verticalAlignment: Text.AlignVCenter
        }
        ReviewCounts {
            id: counts
            x: mark.x - 5 - width
            anchors.verticalCenter: parent.verticalCenter
            visible: row.counted
            plus: row.plus
            minus: row.minus
            compact: true
            font: Look.captionFont
        }
        Icon {
            id: mark
            x: parent.width - width
            y: 7
            visible: !row.isFolder
            name: row.isNew ? "addSquare" : "squareDot"
            color: row.isNew ? Look.added : Look.accent
        }
    }
}
