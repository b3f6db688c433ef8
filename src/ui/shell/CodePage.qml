import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The chat of a project under its title, with the inspector beside it.
Item {
    id: page

    required property Workspace workspace
    /// From 0 to 1. Without the sidebar the title makes way for the window's buttons.
    required property real sidebarShare
    required property bool compactComposer

    TitleLine {
        id: titleLine
        z: 1
        width: page.width

        Box {
            anchors.fill: parent
            visible: page.workspace.chats.shown.hasCurrent
            color: Look.ink
        }
        Divider {
            anchors.bottom: parent.bottom
            width: parent.width
        }
        TitleMenu {
            x: Math.round(123 - (123 - 11) * page.sidebarShare)
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, page.width - x - (page.workspace.pane.isShown ? 16 : 136))
            workspace: page.workspace
        }
    }
    ChatColumn {
        objectName: "chat"
        anchors.top: titleLine.bottom
        anchors.bottom: parent.bottom
        width: inspector.x
        headerHeight: titleLine.height
        compactComposer: page.compactComposer
        workspace: page.workspace
    }
    DockedInspector {
        id: inspector
        objectName: "inspector"
        anchors.top: titleLine.bottom
        anchors.bottom: parent.bottom
        anchors.right: parent.right
        workspace: page.workspace
    }
    FloatingInspector {
        z: 2
        anchors.fill: parent
        workspace: page.workspace
    }
}
