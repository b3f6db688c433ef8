import Brindlark.Ui

/// The small button that is only an icon. Its `title` is its tooltip.
ResponseButton {
    id: glyph

    property alias size: glyph.iconSize

    implicitWidth: 25
    implicitHeight: 26
    tip: title
    color: Look.sidebarText
    contentItem: IconLabel {
        iconName: glyph.iconName
        iconSize: glyph.iconSize
        color: glyph.color
        centred: true
    }
}
