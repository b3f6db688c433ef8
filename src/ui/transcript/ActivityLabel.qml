pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// One line about tool calls, which shimmers while they are at work.
PlainText {
    id: label

    property bool isWorking: false

    font: Look.messageFont
    color: isWorking ? "transparent" : Look.subtle
    wrapMode: Text.NoWrap
    maximumLineCount: 1
    elide: Text.ElideRight

    Lazy {
        anchors.fill: parent
        active: label.isWorking
        sourceComponent: WorkingText {
            title: label.text
            font: label.font
            Accessible.ignored: true
        }
    }
}
