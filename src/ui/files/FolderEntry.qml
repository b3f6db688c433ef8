pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// One folder or file in the listing of a folder.
ResponseButton {
    id: entry

    required property string path
    required property bool isFolder
    property bool isLit: false

    /// The TabPane.Kind that shows it.
    readonly property int kind: isFolder ? TabPane.Kind.directory : TabPane.Kind.document

    signal newTabRequested()

    objectName: `entry ${title}`
    height: 32
    leftPadding: 10 + 18 + 10
    rightPadding: isFolder ? 10 + 14 + 10 : 10
    centred: false
    elide: Text.ElideMiddle
    fill: isLit ? Look.selected : "transparent"
    Accessible.description: isFolder ? "Folder" : ""
    Accessible.selected: isLit
    Keys.onMenuPressed: menu.openBelow(entry)
    // With a handler the second half of a double click is no click. Its first half has opened the folder around this.
    onDoubleClicked: {}

    ProjectFileIcon {
        x: 11
        anchors.verticalCenter: parent.verticalCenter
        file: entry.path
        name: entry.isFolder ? "folder01" : badge.name
        color: entry.isFolder ? Look.accent : badge.color
    }
    Icon {
        x: entry.width - 10 - width
        anchors.verticalCenter: parent.verticalCenter
        name: entry.isFolder ? "arrowRight01" : ""
        color: Look.subtle
    }
    MenuArea {
        id: menu

        PopupMenu {
            MenuRow {
                objectName: "openInNewTab"
                title: "Open in New Tab"
                onTriggered: entry.newTabRequested()
            }
            MenuRow {
                title: "Show in file manager"
                onTriggered: Desktop.reveal(Desktop.fileUrl(entry.path))
            }
        }
    }
}
