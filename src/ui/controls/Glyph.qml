import QtQuick
import Brindlark.Ui

/// The small button that is only an icon. Its `title` is its tooltip.
ResponseButton {
    id: glyph

    property alias size: glyph.iconSize

    implicitWidth: 25
    implicitHeight: 26
    tip: title
    color: Look.sidebarText
    contentItem: Item {
        Icon {
            x: Math.round((parent.width - width) / 2)
            y: Math.round((parent.height - height) / 2)
            name: glyph.iconName
            size: glyph.iconSize
            color: glyph.color
        }
    }
}
