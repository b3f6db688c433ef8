import QtQuick
import Brindlark.Ui

/// The answer that Ctrl+Return gives, once for each press and only while the user can see it.
PillButton {
    id: choice

    /// No sheet, alert or menu lies over it.
    required property bool isOnTop

    implicitHeight: 32
    horizontalPadding: 15
    prominent: true
    tip: `${title} (${keys.nativeText})`

    // A Shortcut fires though its item is hidden or disabled, and two with the same keys fire neither.
    Shortcut {
        id: keys
        sequence: "Ctrl+Return"
        sequences: ["Ctrl+Enter"]
        autoRepeat: false
        enabled: choice.isOnTop && choice.visible && choice.enabled
        onActivated: choice.clicked()
    }
}
