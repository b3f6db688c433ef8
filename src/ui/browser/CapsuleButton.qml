import QtQuick
import Brindlark.Ui

/// A button of the page's toolbar that is a group by itself.
Glyph {
    /// Keeps the highlight inside the border.
    readonly property real inset: 2.5

    implicitWidth: 34
    implicitHeight: 34
    leftInset: inset
    rightInset: inset
    topInset: inset
    bottomInset: inset
    radius: 17
    color: Look.faded(Look.sidebarText, enabled ? 1 : 0.35)

    BrowserCapsule {
        anchors.fill: parent
        z: -2
    }
}
