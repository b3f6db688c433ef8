import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Names a project whose folder has to be chosen again, and lets the user do that.
ResponseButton {
    required property Workspace workspace

    objectName: "reconnect"
    implicitHeight: 28
    horizontalPadding: 7
    radius: 14
    iconName: "folderUnknown"
    color: Look.actionText
    elide: Text.ElideMiddle
    title: workspace.projects.list.currentName
    tip: `Choose ${Desktop.path(workspace.project.folder)} to restore project access`
    enabled: !workspace.project.picking && !workspace.turn.isRunning
    onClicked: workspace.projects.choice.reconnect()
}
