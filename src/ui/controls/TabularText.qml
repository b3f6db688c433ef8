pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// A short line whose digits are all as wide as a zero. Qt 6.4 cannot ask a font for such digits.
Row {
    id: line

    property string text
    property color color: Look.foreground
    property alias font: zero.font

    TextMetrics {
        id: zero
        font: Look.controlFont
        text: "0"
    }
    Repeater {
        model: line.text.match(/\d|\D+/g) ?? []

        PlainText {
            required property string modelData

            width: Math.round(/\d/.test(text) ? zero.advanceWidth : implicitWidth)
            text: modelData
            font: line.font
            color: line.color
            wrapMode: Text.NoWrap
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
