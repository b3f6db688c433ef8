import QtQuick
import QtQuick.Templates as T
import Brindlark.Ui

/// A panel in the middle of the dimmed window, which waits until it is closed.
FloatingPanel {
    id: sheet

    /// Its name for assistive technology.
    property string title
    /// The opacity of the black over the window.
    property real dimming: 0.2
    /// Whether Escape closes it.
    property bool dismissible: true

    kind: Popups.Sheet
    anchors.centerIn: T.Overlay.overlay
    margins: Look.padding
    closePolicy: dismissible ? T.Popup.CloseOnEscape : T.Popup.NoAutoClose
    background: PopupSurface {
        Accessible.role: Accessible.Dialog
        Accessible.name: sheet.title
    }
    enter: Transition {
        Ease {
            property: "opacity"
            from: 0
            to: 1
            duration: Look.fadeTime
        }
    }

    // Qt makes this in a context of its own, which a bound component refuses.
    T.Overlay.modal: Box {
        color: Qt.rgba(0, 0, 0, sheet.dimming) // qmllint disable unqualified

        Behavior on opacity {
            Ease {
                duration: Look.fadeTime
            }
        }
    }
}
