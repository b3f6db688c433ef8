import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Says that a filter is set, while the tree that holds its field is hidden.
Item {
    id: row

    required property ChangesTabState changes

    implicitHeight: 30

    RowLayout {
        x: 12
        width: row.width - 2 * x
        spacing: Look.gap

        IconLabel {
            Layout.fillWidth: true
            iconName: "filterHorizontal"
            title: row.changes.tab.review.query
            color: Look.subtle
            elide: Text.ElideMiddle
        }
        TabularText {
            objectName: "matchCount"
            text: `${row.changes.matchCount} of ${row.changes.fileCount}`
            color: Look.subtle
        }
        Glyph {
            objectName: "clearFileFilter"
            iconName: "cancelCircle"
            title: "Clear file filter"
            onClicked: row.changes.tab.review.query = ""
        }
    }
}
