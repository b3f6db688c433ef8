import QtQuick
import Brindlark.Ui

/// The short dash that stands for a prompt in the jump strip.
BaseButton {
    id: mark

    /// How the prompt begins.
    required property string preview
    required property bool isActive
    /// The pointer is somewhere on the strip.
    required property bool isExpanded

    readonly property bool isPointedAt: hovered || visualFocus

    objectName: "promptMark"
    width: 18
    radius: 2
    Accessible.selected: isActive
    // The list's arrow keys hand the focus on without saying that a key did it.
    onActiveFocusChanged: if (activeFocus) focusReason = Qt.TabFocusReason

    Box {
        x: (parent.width - width) / 2
        y: Math.round(mark.y + (parent.height - height) / 2) - mark.y
        width: mark.isPointedAt ? 14 : mark.isExpanded ? 10 : 6
        height: 2
        radius: 1
        color: Look.foreground
        opacity: mark.isPointedAt ? 1 : mark.isActive ? 0.72 : 0.23

        Behavior on width {
            Ease {
                duration: Look.time(120)
            }
        }
        Behavior on opacity {
            enabled: mark.isExpanded
            Ease {
                duration: Look.time(120)
            }
        }
    }
}
