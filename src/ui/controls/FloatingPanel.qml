import QtQuick
import QtQuick.Templates as T
import Brindlark.Ui

/// What all that floats stands on. It stays inside the window, keeps the pointer from what lies below, takes the focus,
/// closes on Escape and gives the focus back. `Popups` knows that it is open.
T.Popup {
    id: panel

    /// A value of Popups.Kind.
    property int kind: Popups.Panel

    implicitWidth: contentWidth + leftPadding + rightPadding
    implicitHeight: contentHeight + topPadding + bottomPadding
    margins: 8
    modal: true
    focus: true
    closePolicy: T.Popup.CloseOnEscape | T.Popup.CloseOnPressOutside
    background: PopupSurface {}
    onAboutToShow: Popups.enter(panel, kind, contentItem, parent)
    onClosed: Popups.leave(panel)

    T.Overlay.modal: Item {}
}
