import QtQuick
import Brindlark.Ui

/// A menu of `MenuRow`s, `MenuNote`s, `MenuDivider`s, `SubMenu`s, `MenuGroup`s and, for many rows, `MenuList`s.
///
/// `open()` shows it below the item in which it stands. The row that is lit is the one with the focus.
Popover {
    id: menu

    default property alias rows: column.data
    property real minimumWidth: 160
    /// Left goes back to the menu from which this one opened.
    property bool isNested: false
    /// One that is too long scrolls. It leaves the button in sight that opened it.
    readonly property real room: target.height > 0 && !isNested ? Math.max(roomAbove, roomBelow)
        : (parent?.Window.height ?? 0) - 2 * margins
    readonly property real barRoom: implicitHeight > room ? Look.gap : 0

    function openBelow(item: Item) {
        openBeside(item.mapToItem(parent, 0, 0, item.width, item.height), 4);
    }

    function openAt(item: Item, x: real, y: real) {
        openBeside(item.mapToItem(parent, x, y, 0, 0), 0);
    }

    function openBeside(place: rect, gap: real) {
        target = place;
        distance = gap;
        open();
    }

    /// Lights the row that is `steps` below the lit one, around the ends.
    function step(steps: int) {
        const usable = column.usableRows();
        const lit = usable.findIndex(row => row.activeFocus);
        const from = lit < 0 && steps < 0 ? 0 : lit;
        light(usable[(from + steps + usable.length) % usable.length]);
    }

    function light(row) {
        if (!row)
            return;
        const before = scroller.contentY;
        // A row of a MenuList is made by scrolling to it.
        const item = row.bringInSight?.() ?? row;
        item.forceActiveFocus(Qt.PopupFocusReason);
        scroller.reveal(item);
        if (scroller.contentY !== before)
            pointerShield.visible = true;
    }

    function lightByLetter(letter: string) {
        const usable = column.usableRows();
        const next = usable.findIndex(row => row.activeFocus) + 1;
        const fromNext = usable.slice(next).concat(usable);
        light(fromNext.find(row => row.title.toLowerCase().startsWith(letter)));
    }

    kind: Popups.Menu
    alignment: Qt.AlignLeft
    distance: 4
    padding: 5
    contentWidth: Math.min(Math.max(column.widestRow + barRoom, minimumWidth), 420)
    contentHeight: column.height
    height: Math.min(implicitHeight, room)
    onAboutToShow: {
        scroller.focus = true;
        scroller.contentY = 0;
    }
    // Rows count as visible only from now on, and the first frame must have the right size.
    onOpened: column.layOut(column.hasIcons())

    background: PopupSurface {
        radius: 10
        borderColor: Look.edge
    }
    contentItem: ScrollArea {
        id: scroller

        contentHeight: column.height
        Accessible.role: Accessible.PopupMenu
        Keys.onPressed: event => {
            event.accepted = event.key !== Qt.Key_Escape;
            if (event.key === Qt.Key_Down || event.key === Qt.Key_Tab)
                menu.step(1);
            else if (event.key === Qt.Key_Up || event.key === Qt.Key_Backtab)
                menu.step(-1);
            else if (event.key === Qt.Key_Home)
                menu.light(column.usableRows().shift());
            else if (event.key === Qt.Key_End)
                menu.light(column.usableRows().pop());
            else if (event.key === Qt.Key_Left && menu.isNested)
                menu.close();
            else if (event.text > " ")
                menu.lightByLetter(event.text.toLowerCase());
        }

        MenuGroup {
            id: column
            width: scroller.width - menu.barRoom
        }
        // A row that the keys have scrolled under the resting pointer must not take the light.
        MouseArea {
            id: pointerShield
            anchors.fill: column
            visible: false
            hoverEnabled: true
            acceptedButtons: Qt.NoButton
        }
        HoverHandler {
            readonly property point pointer: point.scenePosition

            onPointerChanged: pointerShield.visible = false
            // A row whose submenu is open has no focus, and stays lit by itself.
            onHoveredChanged: if (!hovered && Popups.top === menu) scroller.forceActiveFocus()
        }
    }
}
