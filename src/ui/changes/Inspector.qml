pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The side pane that says at a glance what has changed in the project, above the sources of the chat.
Box {
    id: inspector

    required property Workspace workspace

    readonly property string root: workspace.pane.root
    /// The list of files is unfolded.
    property bool expanded: false

    objectName: "changesPane"
    implicitWidth: 300
    implicitHeight: column.height
    radius: 18
    color: Look.sheet
    border.color: Look.hairline
    Accessible.role: Accessible.Pane
    Accessible.name: summary.title
    onRootChanged: expanded = false

    InspectorState {
        id: summary
        changes: inspector.workspace.changes
        active: sight.isOnScreen
    }
    Sight {
        id: sight
    }
    HoverHandler {
        id: pointer
    }
    // The floating panel lies over an area that closes it.
    MouseArea {
        anchors.fill: parent
    }
    Column {
        id: column
        width: inspector.width

        Item {
            width: parent.width
            height: 43

            PlainText {
                x: 16
                anchors.verticalCenter: parent.verticalCenter
                text: summary.title
                color: Look.subtle
            }
            Glyph {
                objectName: "refreshPane"
                x: parent.width - width - 16
                anchors.verticalCenter: parent.verticalCenter
                opacity: pointer.hovered || visualFocus ? 1 : 0
                iconName: "reload"
                title: "Refresh"
                onClicked: inspector.workspace.changes.refresh()
            }
        }
        Lazy {
            x: 10
            width: parent.width - 2 * x
            height: 26
            sourceComponent: inspector.root === "" ? missingProject : projectRow
        }
        Item {
            width: parent.width
            height: inspector.expanded ? files.implicitHeight + 6 : 0
            clip: true

            Behavior on height {
                Ease {
                    duration: Look.time(220)
                }
            }

            Lazy {
                id: files
                y: 6
                width: parent.width
                active: parent.height > 0 || inspector.expanded
                sourceComponent: InspectorFiles {
                    changes: summary
                    onChosen: path => inspector.workspace.pane.showChanges(path)
                }
            }
        }
        Item {
            width: parent.width
            height: 12
        }
        SourceList {
            width: parent.width
            leftPadding: 16
            rightPadding: 16
            workspace: inspector.workspace
            ground: inspector.color
        }
    }
    Component {
        id: projectRow

        InspectorProjectRow {
            changes: summary
            folderName: inspector.root.split("/").pop()
            expanded: inspector.expanded
            onClicked: inspector.expanded = !inspector.expanded
        }
    }
    Component {
        id: missingProject

        ResponseButton {
            readonly property CurrentProject project: inspector.workspace.project
            readonly property bool waits: project.hasFolder || project.folderCheckPending || project.needsReconnect
            readonly property string path: Desktop.path(project.folder)

            objectName: "chooseForPane"
            horizontalPadding: 6
            centred: false
            iconName: !waits ? "" : project.needsReconnect ? "folderUnknown" : "folder01"
            title: waits ? path.split("/").pop() || "Project" : "Open project…"
            tip: waits ? path || "Open project" : ""
            onClicked: {
                if (!waits)
                    inspector.workspace.projects.choice.openFolder();
                else if (!inspector.workspace.changes.resolveProject())
                    inspector.workspace.projects.choice.reconnect();
            }
        }
    }
}
