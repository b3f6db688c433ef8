import QtQuick
import Brindlark.Ui

/// A switch at the right of its title. `toggled` tells that the user has changed `checked`.
BaseButton {
    id: toggle

    checkable: true
    implicitHeight: Math.max(implicitContentHeight, 18)
    rightPadding: 32 + Look.gap
    radius: 9
    opacity: enabled ? 1 : Look.disabledOpacity
    Accessible.role: Accessible.CheckBox

    contentItem: IconLabel {
        title: toggle.title
        font: toggle.font
    }
    indicator: Box {
        x: toggle.width - width
        y: Math.round((toggle.height - height) / 2)
        width: 32
        height: 18
        radius: 9
        color: toggle.checked ? Look.primaryButton : Look.edge

        Box {
            x: toggle.checked ? 16 : 2
            y: 2
            width: 14
            height: 14
            radius: 7
            color: Look.canvas

            Behavior on x {
                Ease {
                    duration: Look.pressTime
                }
            }
        }
    }
}
