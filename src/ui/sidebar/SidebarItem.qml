import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What the rows of the sidebar's list share: a menu, and buttons that show for the pointer, the keyboard or that menu.
FocusScope {
    id: row

    required property Workspace workspace
    required property string title
    property bool isTabStop: false
    /// Gets the focus when an arrow key leads to the row.
    property Item mainButton: row
    property alias menu: area.menu

    readonly property bool isAttended: pointer.hovered || activeFocus || area.isOpen
    /// Qt does not let an item leave the chain of Tab while it has the focus.
    readonly property int tabPolicy: isTabStop || activeFocus ? Qt.TabFocus : Qt.NoFocus
    /// From the edges of the list.
    readonly property int inset: 8

    function takeFocus() {
        mainButton.forceActiveFocus(Qt.TabFocusReason);
    }

    function openMenuBelow(button: Item) {
        area.openBelow(button);
    }

    Keys.onMenuPressed: if (menu) openMenuBelow(mainButton)

    HoverHandler {
        id: pointer
    }
    MenuArea {
        id: area
        z: 1
        enabled: menu !== null
    }
}
