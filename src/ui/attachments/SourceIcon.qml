import QtQuick
import Brindlark.Ui

/// The square picture of a source: its thumbnail, or else its icon.
Item {
    id: square

    /// A ShownSource.
    required property var item
    required property real size
    property color color: Look.foreground

    implicitWidth: size
    implicitHeight: size

    Thumbnail {
        id: thumbnail
        anchors.fill: parent
        visible: isValid
        png: square.item.thumbnail
        radius: square.size / 5
    }
    Icon {
        anchors.centerIn: parent
        visible: !thumbnail.isValid
        name: square.item.symbol
        size: Math.min(square.size - 2, 18)
        color: square.color
    }
}
