pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The tabs as buttons. Too many shrink to icons, then only those around the selected one show, beside a menu of all.
Item {
    id: strip

    required property RightPane pane

    readonly property int gap: 4
    /// A button at the end, with the gap before it.
    readonly property int glyphRoom: 25 + gap
    readonly property int count: Math.max(buttons.count, 1)
    readonly property bool overflows: width < count * (100 + gap) + 25
    readonly property real room: width - (overflows ? 2 : 1) * glyphRoom + gap
    readonly property int shownCount: Math.max(Math.min(count, Math.trunc(room / (34 + gap))), 1)
    readonly property int step: Math.min(Math.max(Math.floor(room / shownCount) - gap, 34), 238) + gap
    /// It moves only as far as it takes to keep the selected tab in sight.
    property int firstVisible: 0

    function revealSelected() {
        const selected = Math.max(pane.rows.selectedIndex, 0);
        firstVisible = Math.max(Math.min(count - shownCount, selected, firstVisible), selected - shownCount + 1);
    }

    objectName: "tabStrip"
    Accessible.role: Accessible.PageTabList
    Accessible.name: "Tabs"
    onShownCountChanged: revealSelected()
    Component.onCompleted: {
        firstVisible = 0;
        revealSelected();
    }

    Connections {
        target: strip.pane.rows

        function onUpdated() {
            strip.revealSelected();
        }
    }
    Repeater {
        id: buttons
        model: strip.pane.rows.model
        delegate: TabButton {
            required property int index

            x: (index - strip.firstVisible) * strip.step
            y: (strip.height - height) / 2
            width: strip.step - strip.gap
            visible: index >= strip.firstVisible && index < strip.firstVisible + strip.shownCount
            pane: strip.pane
            isOnly: buttons.count < 2
        }
    }
    Glyph {
        id: allTabs
        objectName: "allTabs"
        x: strip.shownCount * strip.step
        anchors.verticalCenter: parent.verticalCenter
        visible: strip.overflows
        iconName: "arrowDown01"
        title: "All tabs"
        Accessible.role: Accessible.ButtonMenu
        onClicked: menu.openBelow(allTabs)

        MenuArea {
            id: menu

            AllTabsMenu {
                pane: strip.pane
            }
        }
    }
    Glyph {
        objectName: "newTab"
        x: allTabs.x + (strip.overflows ? strip.glyphRoom : 0)
        anchors.verticalCenter: parent.verticalCenter
        iconName: "plusSign"
        title: `New tab (${CommandKeys.newTab})`
        onClicked: strip.pane.newTab(strip.pane.tab)
    }
}
