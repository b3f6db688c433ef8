import QtQuick
import QtQuick.Layouts
import QtQuick.Templates as T
import Brindlark.Ui
import Brindlark.Workspace

/// A panel above the footer of the sidebar. It is not modal, so that the footer's buttons can close or replace it.
///
/// Its children stand in a column. Its buttons forward their keys to `contentItem`: else Tab would leave the popup, and
/// Escape no longer reach it.
FloatingPanel {
    id: popup

    required property WindowState shown
    /// The value of WindowState.FooterMenu for which it is open.
    required property int menu
    /// Its name for assistive technology.
    property string title

    readonly property int fadeTime: shown.footerMenuFades ? Look.hoverTime : 0

    function moveFocus(step: int) {
        const buttons = Array.from(contentItem.children).filter(row => row.activeFocusOnTab && row.visible && row.enabled);
        const current = buttons.findIndex(button => button.activeFocus);
        const next = (current < 0 ? Math.min(step, 0) : current + step) + buttons.length;
        buttons[next % buttons.length].forceActiveFocus(Qt.TabFocusReason);
    }

    visible: shown.footerMenu === menu
    y: (parent?.height ?? 0) - height - 49
    padding: 7
    modal: false
    closePolicy: T.Popup.NoAutoClose
    onAboutToHide: Popups.leave(popup)
    background: PopupSurface {
        Accessible.role: Accessible.Dialog
        Accessible.name: popup.title
    }
    enter: Transition {
        Ease {
            property: "opacity"
            from: 0
            to: 1
            duration: popup.fadeTime
        }
    }
    exit: Transition {
        enabled: popup.fadeTime > 0

        Ease {
            property: "opacity"
            to: 0
            duration: popup.fadeTime
        }
    }
    contentItem: ColumnLayout {
        spacing: popup.spacing
        focus: true
        Keys.onDownPressed: popup.moveFocus(1)
        Keys.onTabPressed: popup.moveFocus(1)
        Keys.onUpPressed: popup.moveFocus(-1)
        Keys.onBacktabPressed: popup.moveFocus(-1)
        Keys.onEscapePressed: popup.shown.closeFooterMenu()
    }
}
