pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// The standard button: its bare label, and behind it a soft highlight under the pointer that darkens when pressed.
///
/// The label is an icon and a title, unless the caller gives a `contentItem`.
BaseButton {
    id: button

    property string iconName
    property real iconSize: 14
    property color color: Look.foreground
    /// The label's own ground, which lies over the highlight.
    property color fill: "transparent"
    property int elide: Text.ElideRight
    /// False puts the label at the left of a button that is wider than it.
    property bool centred: true

    spacing: 6
    contentItem: IconLabel {
        title: button.title
        iconName: button.iconName
        iconSize: button.iconSize
        color: button.color
        font: button.font
        spacing: button.spacing
        elide: button.elide
        centred: button.centred
    }
    background: Item {
        // Lists make buttons by the dozen in a frame, and most are never pointed at.
        Lazy {
            anchors.fill: parent
            anchors.margins: -1.5
            active: opacity > 0
            opacity: (button.hovered || button.down) && button.enabled ? 1 : 0
            sourceComponent: Box {
                radius: button.radius
                color: button.down ? Look.selected : Look.hover
            }

            Behavior on opacity {
                Ease {
                    duration: button.down ? Look.pressTime : Look.hoverTime
                }
            }
        }
        Box {
            anchors.fill: parent
            visible: button.fill.a > 0
            radius: button.radius
            color: button.fill
        }
    }
}
