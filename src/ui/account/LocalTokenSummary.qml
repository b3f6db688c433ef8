pragma ComponentBehavior: Bound

import QtQuick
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
        delegate: LabelledRow {
            id: row

            required property string help

            width: summary.width

            Tip {
                text: row.help
            }
        }
    }
}
