import QtQuick
import Brindlark.Ui

/// Gives its parent a context menu, which exists only while it is open: `MenuArea { PopupMenu { … } }`.
Item {
    id: area

    default property Component menu
    /// False leaves the right button to what lies below.
    property bool takesClicks: true
    property PopupMenu shown: null
    readonly property bool isOpen: shown !== null

    /// For a button that shows the same menu.
    function openBelow(item: Item) {
        make().openBelow(item);
    }

    function make(): PopupMenu {
        shown = shown ?? menu.createObject(area) as PopupMenu;
        return shown;
    }

    anchors.fill: parent

    data: [
        MouseArea {
            anchors.fill: parent
            visible: area.takesClicks
            acceptedButtons: Qt.RightButton
            // Leaves the cursor to what lies below.
            cursorShape: undefined
            onPressed: mouse => area.make().openAt(area, mouse.x, mouse.y)
        },
        Connections {
            target: area.shown

            function onClosed() {
                area.shown.destroy();
                area.shown = null;
            }
        }
    ]
}
