import QtQuick

/// One row's share of a rounded rectangle that reaches over several rows of a list.
Item {
    id: slice

    required property bool isFirst
    required property bool isLast
    property alias radius: shape.radius
    property alias color: shape.color

    clip: !isFirst || !isLast

    // Where the rectangle goes on, the round corners are cut off.
    Box {
        id: shape
        anchors.fill: parent
        anchors.topMargin: slice.isFirst ? 0 : -radius
        anchors.bottomMargin: slice.isLast ? 0 : -radius
    }
}
