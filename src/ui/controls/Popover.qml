import QtQuick
import Brindlark.Ui

/// A panel that opens below the item in which it stands, or on the other side when there is no room.
FloatingPanel {
    id: popover

    property bool above: false
    /// The side on which it is in line with that item: Qt.AlignLeft, Qt.AlignHCenter or Qt.AlignRight.
    property int alignment: Qt.AlignHCenter
    property real distance: 6
    /// Where it opens, in its parent's coordinates.
    property rect target: Qt.rect(0, 0, parent?.width ?? 0, parent?.height ?? 0)

    // Measured at each opening, because no binding hears that an ancestor has moved.
    property real parentTop: 0
    readonly property real share: alignment === Qt.AlignLeft ? 0 : alignment === Qt.AlignRight ? 1 : 0.5
    readonly property real roomAbove: parentTop + target.y - distance - margins
    readonly property real roomBelow: (parent?.Window.height ?? 0) - parentTop - target.bottom - distance - margins
    readonly property bool opensAbove: {
        const fitsAsWished = implicitHeight <= (above ? roomAbove : roomBelow);
        return fitsAsWished ? above : roomAbove > roomBelow;
    }

    x: Math.round(target.x + (target.width - width) * share)
    y: Math.round(opensAbove ? target.y - distance - height : target.bottom + distance)
    onAboutToShow: parentTop = parent.mapToItem(null, 0, 0).y
}
