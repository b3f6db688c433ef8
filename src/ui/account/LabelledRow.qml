import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// A label of the Usage page, with its value at the other end of the line.
RowLayout {
    id: row

    required property string label
    required property string value

    spacing: 2 * Look.gap
    Accessible.role: Accessible.StaticText
    Accessible.name: `${label}: ${value}`

    PlainText {
        font: Look.sidebarFont
        text: row.label
    }
    PlainText {
        Layout.fillWidth: true
        horizontalAlignment: Text.AlignRight
        font: Look.sidebarFont
        color: Look.subtle
        text: row.value
    }
}
