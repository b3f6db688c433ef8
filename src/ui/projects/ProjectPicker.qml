pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A button that opens the list of projects. The list exists only while it is open.
ResponseButton {
    id: picker

    required property Workspace workspace
    /// The list opens centred below this part of the label. Without one it opens above the button, at its left.
    property Item listBelow: null

    readonly property bool isOpen: list.active

    Accessible.name: "Choose project"
    Accessible.description: workspace.project.hasFolder ? Desktop.shortPath(workspace.project.folder) : "New project"
    onClicked: list.active = true

    Lazy {
        id: list

        anchors.fill: parent
        active: false
        sourceComponent: ProjectChoices {
            readonly property Item anchor: picker.listBelow ?? list

            visible: true
            workspace: picker.workspace
            target: picker.mapFromItem(anchor, 0, 0, anchor.width, anchor.height)
            above: !picker.listBelow
            alignment: above ? Qt.AlignLeft : Qt.AlignHCenter
            distance: above ? 4 : 5
            onClosed: list.active = false
        }
    }
    ComposerPanel {
        workspace: picker.workspace
        popup: list.item as FloatingPanel
    }
}
