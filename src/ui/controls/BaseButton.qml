pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Brindlark.Ui

/// What everything that can be pressed stands on. It draws nothing but the focus ring.
///
/// A click leaves the keyboard focus where it is. Tab reaches the button, and Space or Return presses it.
T.AbstractButton {
    id: button

    /// In place of `text`, in which Qt takes "&" for the mark of a shortcut.
    property string title
    /// The tooltip.
    property string tip
    property real radius: 8
    /// Keeps an `Accessible.role` for tellRolesOfButtons(), because Qt overwrites it with Button or CheckBox.
    property int ownRole: Accessible.NoRole
    property Item composing: null

    function pressByKey(event: KeyEvent) {
        event.accepted = activeFocus && !(event.modifiers & ~Qt.KeypadModifier);
        if (!event.accepted || event.isAutoRepeat)
            return;
        if (checkable) {
            toggle();
            toggled();
        }
        clicked();
    }

    implicitWidth: Math.max(implicitBackgroundWidth, implicitContentWidth + leftPadding + rightPadding)
    implicitHeight: Math.max(implicitBackgroundHeight, implicitContentHeight + topPadding + bottomPadding)
    font: Look.controlFont
    hoverEnabled: true
    focusPolicy: Qt.TabFocus
    Accessible.role: Accessible.Button
    Accessible.name: title || tip
    Accessible.description: tip === Accessible.name ? "" : tip
    Accessible.onRoleChanged: {
        if (Accessible.role !== Accessible.Button && Accessible.role !== Accessible.CheckBox)
            ownRole = Accessible.role;
    }
    // Only a text that loses the focus gets what an input method is composing for it, so the button borrows the focus.
    onPressedChanged: {
        if (!pressed) {
            composing?.forceActiveFocus(Qt.MouseFocusReason);
            composing = null;
        } else if (Window.activeFocusItem?.inputMethodComposing) {
            composing = Window.activeFocusItem;
            forceActiveFocus(Qt.MouseFocusReason);
        }
    }
    Keys.onReturnPressed: event => pressByKey(event)
    Keys.onEnterPressed: event => pressByKey(event)

    Tip {
        enabled: text !== ""
        text: button.tip
    }
    Lazy {
        anchors.fill: parent
        z: 1
        active: button.visualFocus
        sourceComponent: FocusRing {
            radius: button.radius
        }
    }
}
