import QtQuick
import Brindlark.Ui

/// A row at the top of the sidebar that begins something.
ResponseButton {
    id: row

    /// The keys that do the same, shown under the pointer.
    property string hint
    /// Its page is on the screen.
    property bool isCurrent: false

    width: parent.width
    horizontalPadding: 7
    verticalPadding: 5
    radius: isCurrent ? 9 : 8
    fill: isCurrent ? Look.selected : "transparent"

    contentItem: IconLabel {
        title: row.title
        iconName: row.iconName
        font: Look.sidebarFont
        color: Look.sidebarText
        iconWidth: 18
        spacing: 10

        PlainText {
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            text: row.hint
            font: Look.captionFont
            color: Look.subtle
            opacity: row.hovered || row.visualFocus ? 1 : 0

            Behavior on opacity {
                Ease {
                    duration: Look.time(120)
                }
            }
        }
    }
}
