import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Says that the change is large, beside the buttons that step through its files.
Item {
    id: notice

    required property ChangesTabState changes

    implicitHeight: card.height + 16

    Box {
        id: card
        x: 8
        y: 8
        width: notice.width - 16
        height: row.height + 20
        radius: 17
        color: Look.sheet

        RowLayout {
            id: row
            x: 14
            y: 10
            width: card.width - 28
            spacing: Look.gap

            Icon {
                name: "informationCircle"
                color: Look.accent
            }
            PlainText {
                objectName: "largeChange"
                Layout.fillWidth: true
                text: notice.changes.limited ? "Showing the first 80 new files"
                    : "This diff is large, showing one file at a time"
            }
            FileArrows {
                changes: notice.changes
            }
        }
    }
}
