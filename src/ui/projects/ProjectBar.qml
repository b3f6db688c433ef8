pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The tab on top of a new chat's composer. It names the project, and offers another one or none.
Item {
    id: bar

    required property Workspace workspace

    readonly property CurrentProject project: workspace.project

    implicitHeight: 40

    // A rectangle rounds all of its corners, so the lower two are cut off.
    Item {
        x: 13
        width: bar.width - 2 * x
        height: bar.height
        clip: true

        Box {
            width: parent.width
            height: parent.height + radius
            radius: 16
            color: Look.sidebar
        }
    }
    Row {
        id: row
        x: 13 + 8
        y: 6

        ProjectPicker {
            objectName: "barPicker"
            width: Math.min(implicitWidth, bar.width - 2 * row.x - clear.width - options.width - Look.gap)
            height: 28
            horizontalPadding: 9
            radius: 15
            spacing: 7
            workspace: bar.workspace
            iconName: "folder01"
            title: bar.project.hasFolder ? bar.workspace.projects.list.currentName : "Choose project"
            elide: Text.ElideMiddle
            fill: isOpen ? Look.selected : "transparent"
            tip: bar.project.hasFolder ? Desktop.path(bar.project.folder) : "Choose a local codebase"
        }
        Glyph {
            id: clear
            objectName: "clearProject"
            y: 3
            width: 22
            height: 22
            radius: 12
            visible: bar.project.hasFolder
            iconName: "cancel01"
            size: 13
            color: Look.subtle
            title: "Clear project"
            tip: "Don't work in a project"
            onClicked: bar.workspace.chats.clearDraftProject()
        }
    }
    Glyph {
        id: options
        objectName: "projectOptions"
        x: row.x + row.width + Look.gap
        y: row.y
        width: 28
        height: 28
        iconName: "moreHorizontal"
        color: Look.subtle
        title: "Project options"
        onClicked: menu.openBelow(options)

        MenuArea {
            id: menu

            PopupMenu {
                ProjectLocationActions {
                    visible: bar.project.hasFolder
                    folder: bar.project.folder
                }
                MenuDivider {
                    visible: bar.project.hasFolder
                }
                MenuRow {
                    objectName: "barNewProject"
                    title: "New project…"
                    onTriggered: bar.workspace.window.creatingProject = true
                }
                MenuRow {
                    objectName: "openFolder"
                    title: "Open folder…"
                    onTriggered: bar.workspace.projects.choice.openFolder()
                }
                MenuRow {
                    objectName: "cloneRepository"
                    enabled: !bar.workspace.turn.isRunning
                    title: "Clone repository…"
                    onTriggered: bar.workspace.window.cloning = true
                }
            }
        }
    }
}
