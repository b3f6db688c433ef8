pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// One tab of the strip. A narrow one is only its icon.
BaseButton {
    id: button

    required property RightPane pane
    required property WebTab tab
    required property string caption
    required property string detail
    required property string kindIcon
    /// The strip has no other.
    property bool isOnly: false

    readonly property bool selected: tab === pane.tab
    readonly property bool isWide: width >= 100
    readonly property bool isPointedAt: hovered || closer.hovered

    objectName: `tab ${detail}`
    height: 30
    radius: 9
    leftPadding: isWide ? 10 : 0
    rightPadding: isWide ? 29 : 0
    title: detail
    tip: closer.hovered ? "" : detail
    Accessible.role: Accessible.PageTab
    Accessible.selected: selected
    Keys.onMenuPressed: menu.openBelow(button)
    onClicked: pane.select(tab)

    background: Box {
        property real lit: button.isPointedAt ? 1 : 0

        radius: button.radius
        color: button.selected ? Look.selected : Look.hover
        opacity: button.selected ? 1 : lit

        Behavior on lit {
            Ease {
                duration: Look.hoverTime
            }
        }
    }
    contentItem: Item {
        ProjectFileIcon {
            id: icon

            readonly property bool isFile: button.tab.kind === TabPane.Kind.document
            readonly property bool isPreview: button.tab.site !== ""

            x: button.isWide ? 0 : Math.round((parent.width - width) / 2)
            anchors.verticalCenter: parent.verticalCenter
            file: button.tab.path
            name: isFile ? badge.name : isPreview ? "browser" : button.kindIcon
            color: isFile ? badge.color : isPreview ? Look.accent : Look.foreground
        }
        Lazy {
            x: icon.width + 7
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - x
            active: button.isWide && button.visible
            sourceComponent: button.tab.page.isLoading ? working : resting
        }
    }

    Component {
        id: resting

        IconLabel {
            title: button.caption
            elide: Text.ElideMiddle
        }
    }
    Component {
        id: working

        WorkingText {
            title: button.tab.page.title === "New tab" ? "Loading" : button.tab.page.title
        }
    }
    Glyph {
        id: closer
        objectName: `close ${button.detail}`
        x: button.width - button.rightPadding
        anchors.verticalCenter: parent.verticalCenter
        visible: button.isWide
        opacity: button.selected || button.isPointedAt ? 1 : 0.5
        iconName: "cancel01"
        title: button.selected ? `Close tab (${CommandKeys.closeTab})` : "Close tab"
        onClicked: button.pane.closeTab(button.tab)
    }
    MenuArea {
        id: menu

        PopupMenu {
            MenuRow {
                visible: title !== ""
                title: button.tab.reloadTitle
                onTriggered: button.tab.reloadContent()
            }
            MenuRow {
                objectName: "closeThisTab"
                title: "Close tab"
                onTriggered: button.pane.closeTab(button.tab)
            }
            MenuRow {
                objectName: "closeOtherTabs"
                title: "Close other tabs"
                enabled: !button.isOnly
                onTriggered: button.pane.closeOtherTabs(button.tab)
            }
        }
    }
}
