import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Stands in for the files or the changes of a project while it has no folder that can be used.
Item {
    id: view

    required property Workspace workspace
    required property WebTab tab

    function choose() {
        if (workspace.project.needsReconnect)
            workspace.projects.choice.reconnect();
        else
            workspace.projects.choice.openFolderFor(tab.kind === TabPane.Kind.changes ? tab.kind : TabPane.Kind.files);
    }

    FileHistoryButtons {
        x: 10
        y: 10
        tab: view.tab
    }
    PushButton {
        objectName: "chooseProjectFolder"
        anchors.centerIn: parent
        title: "Choose project folder…"
        onClicked: view.choose()
    }
}
