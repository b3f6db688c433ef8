import QtQuick
import Brindlark.Ui

/// One row's slice of the light on the line that a search has found. It reaches a little beyond the line.
Item {
    id: highlight

    required property bool isFirst
    required property bool isLast

    objectName: "searchHighlight"

    Item {
        anchors.fill: parent
        anchors.margins: -8
        anchors.topMargin: highlight.isFirst ? -8 : 0
        anchors.bottomMargin: highlight.isLast ? -8 : 0
        clip: true

        // Where the line goes on, the round corners are cut off.
        Rectangle {
            anchors.fill: parent
            anchors.topMargin: highlight.isFirst ? 0 : -radius
            anchors.bottomMargin: highlight.isLast ? 0 : -radius
            radius: 12
            color: Look.faded(Look.accent, 0.11)
        }
    }
}
