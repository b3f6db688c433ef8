import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Switches the picking of a page's element on and off.
CapsuleButton {
    id: button

    required property ElementPicker picker

    readonly property Command command: Command {
        title: button.title
        keys: [CommandKeys.pickElement]
        enabled: button.enabled
        onTriggered: button.clicked()
    }

    objectName: "pickElement"
    size: 15
    iconName: "cursorRectangleSelection01"
    color: picker.isPicking ? Look.accent : Look.faded(Look.foreground, enabled ? 1 : 0.35)
    fill: picker.isPicking ? Look.selected : "transparent"
    title: picker.isPicking ? "Cancel element selection" : "Select element"
    tip: `Select a page element to attach to your message (${CommandKeys.pickElement})`
    onClicked: picker.toggle()
}
