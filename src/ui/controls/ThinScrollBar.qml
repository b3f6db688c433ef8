import QtQuick
import QtQuick.Templates as T
import Brindlark.Ui

/// The scroll bar, over the content and shown whenever there is more: `ThinScrollBar.vertical: ThinScrollBar {}`.
T.ScrollBar {
    id: bar

    readonly property int thickness: hovered || pressed ? 9 : 6

    implicitWidth: 12
    implicitHeight: 12
    padding: 2
    leftPadding: vertical ? width - thickness - 2 : 2
    topPadding: horizontal ? height - thickness - 2 : 2
    visible: policy !== T.ScrollBar.AlwaysOff && size > 0 && size < 0.999
    minimumSize: Math.min(28 / Math.max(vertical ? height : width, 1), 1)
    hoverEnabled: true
    Accessible.name: vertical ? "Vertical scroll bar" : "Horizontal scroll bar"

    contentItem: Box {
        radius: bar.thickness / 2
        color: Look.faded(Look.foreground, bar.pressed ? 0.4 : 0.25)
    }
}
