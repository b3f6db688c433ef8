pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The files that the launcher has found, and the address that was typed.
ScrollArea {
    id: results

    required property RightPane pane
    required property WebTab tab
    /// At the left and at the right.
    required property real inset

    readonly property Launcher launcher: pane.launcher
    readonly property int selection: launcher.selection

    function revealSelection() {
        column.forceLayout();
        if (selection < files.count)
            reveal(files.itemAt(selection));
    }

    contentHeight: column.height
    Accessible.role: Accessible.List
    Accessible.name: "Results"
    onSelectionChanged: revealSelection()
    Component.onCompleted: revealSelection()

    Column {
        id: column
        x: results.inset
        width: results.width - 2 * results.inset
        topPadding: 12
        bottomPadding: results.inset
        spacing: 4

        Repeater {
            id: files
            model: results.launcher.matches
            delegate: ResultRow {
                id: match

                required property string modelData
                required property int index

                objectName: `match ${title}`
                leftPadding: 10 + 16 + spacing
                title: results.launcher.labelOf(modelData)
                fill: index === results.selection ? Look.selected : "transparent"
                Accessible.selected: index === results.selection
                Keys.onMenuPressed: menu.openBelow(match)
                onClicked: results.tab.visit(TabPane.Kind.document, modelData)

                ProjectFileIcon {
                    x: 10
                    anchors.verticalCenter: parent.verticalCenter
                    file: match.modelData
                }
                MenuArea {
                    id: menu

                    PopupMenu {
                        MenuRow {
                            objectName: "openInNewTab"
                            title: "Open in New Tab"
                            onTriggered: results.pane.openInNewTab(TabPane.Kind.document, match.modelData, results.tab)
                        }
                    }
                }
            }
        }
        ResultRow {
            objectName: "openAddress"
            visible: results.launcher.address !== ""
            leftPadding: 11
            spacing: 9
            iconName: "globe02"
            title: `Open ${results.launcher.address}`
            onClicked: results.launcher.openAddress()
        }
        PlainText {
            objectName: "noMatchingFiles"
            width: column.width
            padding: Look.padding
            visible: results.launcher.findsNothing
            text: "No matching files"
            color: Look.subtle
            horizontalAlignment: Text.AlignHCenter
        }
    }

    component ResultRow: ResponseButton {
        width: column.width
        height: 36
        horizontalPadding: 10
        spacing: Look.gap
        radius: 9
        centred: false
        elide: Text.ElideMiddle
    }
}
