pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// What an empty launcher offers to turn into.
ScrollArea {
    id: tiles

    required property Workspace workspace
    required property WebTab tab
    required property bool isNarrow
    /// At the left and at the right.
    required property real inset

    readonly property FolderChoice choice: workspace.projects.choice

    contentHeight: grid.y + grid.height + inset

    PlainText {
        x: tiles.inset
        anchors.verticalCenter: more.verticalCenter
        text: "Open"
        color: Look.subtle
    }
    Glyph {
        id: more
        objectName: "launcherOptions"
        x: tiles.width - tiles.inset - width
        y: 31
        width: 28
        height: 28
        iconName: "moreHorizontal"
        color: Look.subtle
        title: "More options"
        Accessible.role: Accessible.ButtonMenu
        onClicked: menu.openBelow(more)

        MenuArea {
            id: menu

            PopupMenu {
                MenuRow {
                    objectName: "openWebsite"
                    title: "Open website"
                    onTriggered: tiles.tab.visit(TabPane.Kind.page)
                }
                MenuRow {
                    objectName: "chooseFolderForFiles"
                    title: "Choose folder…"
                    onTriggered: tiles.choice.openFolderFor(TabPane.Kind.files)
                }
            }
        }
    }
    GridLayout {
        id: grid
        x: tiles.inset
        y: more.y + more.height + 12
        width: tiles.width - 2 * tiles.inset
        columns: tiles.isNarrow ? 2 : children.length
        columnSpacing: Look.gap
        rowSpacing: Look.gap

        Tile {
            objectName: "changesTile"
            iconName: "gitCompare"
            title: "Changes"
            onClicked: tiles.choice.showProjectPane(tiles.tab, TabPane.Kind.changes)
        }
        Tile {
            objectName: "pageTile"
            iconName: "panelTop"
            title: "Page"
            onClicked: tiles.workspace.preview.site.openPage(tiles.tab)
        }
        Tile {
            objectName: "filesTile"
            iconName: "folder01"
            title: "Files"
            onClicked: tiles.choice.showProjectPane(tiles.tab, TabPane.Kind.files)
        }
        Tile {
            objectName: "sideChatTile"
            iconName: "bubbleChatAdd"
            title: "Side chat"
            onClicked: tiles.tab.visit(TabPane.Kind.sideChat)
        }
    }

    component Tile: ResponseButton {
        id: tile

        implicitWidth: 10
        implicitHeight: 88
        leftPadding: 22
        radius: 16
        fill: down ? Look.selected : hovered ? Look.bubble : Look.sheet
        Layout.fillWidth: true
        contentItem: Item {
            Icon {
                y: 22
                name: tile.iconName
            }
            IconLabel {
                y: 22 + 14 + 14
                width: parent.width
                title: tile.title
            }
        }
    }
}
