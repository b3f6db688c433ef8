import QtQuick
import Brindlark.Ui

/// A button with a border, as in sheets and alerts.
BaseButton {
    id: button

    property string iconName
    /// The one that the user is expected to press.
    property bool prominent: false
    property bool destructive: false
    /// Of the label.
    property color color: destructive ? Look.removed : prominent ? Look.buttonLabel : Look.foreground

    implicitHeight: 28
    horizontalPadding: 12
    radius: 7
    opacity: enabled ? 1 : Look.disabledOpacity
    contentItem: IconLabel {
        title: button.title
        iconName: button.iconName
        font: button.font
        color: button.color
        centred: true
    }
    background: Box {
        readonly property bool isFilled: button.prominent && !button.destructive
        readonly property real shade: !button.enabled ? 0 : button.down ? 0.09 : button.hovered ? 0.045 : 0

        radius: button.radius
        color: Qt.tint(isFilled ? Look.primaryButton : Look.canvas, Look.faded(Look.foreground, shade))
        border.width: isFilled ? 0 : 1
        border.color: Look.edge
    }
}
