pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The folder of the project that a tab shows, below the way to it.
FilePane {
    id: pane

    readonly property FolderListing listing: workspace.files.listing(tab, pane)

    objectName: "projectFiles"
    Keys.onUpPressed: list.stepFocus(-1)
    Keys.onDownPressed: list.stepFocus(1)

    RowLayout {
        id: header
        x: 10
        width: pane.width - 2 * x
        height: 48
        spacing: Look.gap

        FileHistoryButtons {
            tab: pane.tab
        }
        HeaderButton {
            objectName: "parentFolder"
            iconName: "arrowUp02"
            title: "Parent folder"
            enabled: pane.listing.parents.length > 0
            onClicked: pane.listing.showParent()
        }
        FirstThatFits {
            Layout.fillWidth: true

            ProjectPath {
                objectName: "pathBar"
                item: pane.listing
            }
            IconLabel {
                title: pane.listing.name

                Tip {
                    text: pane.listing.path
                }
            }
        }
        HeaderButton {
            objectName: "refreshFiles"
            iconName: "reload"
            title: "Refresh files"
            onClicked: pane.tab.reloadContent()
        }
    }
    Divider {
        id: divider
        y: header.height
        width: pane.width
    }
    // Holds the focus until a key goes on to a row. It is no stop of its own.
    Item {
        focus: true
        activeFocusOnTab: activeFocus
    }
    RowList {
        id: list
        objectName: "folderRows"
        anchors.top: divider.bottom
        anchors.bottom: parent.bottom
        width: pane.width
        topMargin: 10
        bottomMargin: 10
        spacing: 2
        currentIndex: -1
        model: pane.listing.rows
        Accessible.name: pane.listing.name
        delegate: Item {
            id: row

            required property int index
            required property var model

            width: list.width
            height: entry.height

            FolderEntry {
                id: entry
                x: 10
                width: row.width - 2 * x
                title: row.model.name
                path: row.model.id
                isFolder: row.model.isFolder
                isLit: path === pane.listing.returningTo
                onClicked: pane.tab.visit(kind, path)
                onNewTabRequested: pane.workspace.pane.openInNewTab(kind, path, pane.tab)
                onActiveFocusChanged: if (activeFocus) list.positionViewAtIndex(row.index, ListView.Contain)
            }
        }
    }
    Lazy {
        anchors.horizontalCenter: parent.horizontalCenter
        y: list.y + list.topMargin + Look.padding
        sourceComponent: !pane.listing.isListed ? loading : list.count === 0 ? nothing : null
    }
    Connections {
        target: pane.listing

        function onFirstListed() {
            list.currentIndex = pane.listing.returningRow();
            list.positionViewAtIndex(list.currentIndex, ListView.Center);
        }
    }

    Component {
        id: loading

        WorkingText {
            title: "Loading files"
        }
    }
    Component {
        id: nothing

        PlainText {
            objectName: "noVisibleFiles"
            text: "No visible files"
            color: Look.subtle
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
    }

    component HeaderButton: Glyph {
        implicitWidth: 28
        implicitHeight: 28
        opacity: enabled ? 1 : Look.disabledOpacity
    }
}
