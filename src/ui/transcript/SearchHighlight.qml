import QtQuick
import Brindlark.Ui

/// One row's slice of the light on the line that a search has found. It reaches a little beyond the line.
Item {
    id: highlight

    required property bool isFirst
    required property bool isLast

    objectName: "searchHighlight"

    RoundedSlice {
        anchors.fill: parent
        anchors.margins: -8
        anchors.topMargin: highlight.isFirst ? -8 : 0
        anchors.bottomMargin: highlight.isLast ? -8 : 0
        isFirst: highlight.isFirst
        isLast: highlight.isLast
        radius: 12
        color: Look.faded(Look.accent, 0.11)
    }
}
