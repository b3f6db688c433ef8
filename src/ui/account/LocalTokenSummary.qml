pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The tokens of all replies since the start and their price. It takes no room before the first reply.
Column {
    id: summary

    required property TokenUse tokens

    readonly property bool isEmpty: rows.count === 0

    spacing: Look.gap

    Repeater {
        id: rows
        model: summary.tokens.rows
        delegate: RowLayout {
            id: row

            required property string label
            required property string value
            required property string help

            width: summary.width
            spacing: 2 * Look.gap

            Tip {
                text: row.help
            }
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
    }
}
