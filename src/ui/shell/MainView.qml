pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The content of the window: the sidebar, and beside it the page of the current mode.
Item {
    id: view

    required property Workspace workspace

    readonly property alias sidebarWidth: sidebar.sidebarWidth
    readonly property bool inCode: workspace.window.mode === WindowState.Mode.code
    /// From 0 to 1 as the sidebar slides in.
    property real sidebarShare: workspace.window.sidebar ? 1 : 0

    // The stored state is no change that the user should see.
    Behavior on sidebarShare {
        enabled: !view.workspace.library.isLoading

        Ease {}
    }

    SidebarColumn {
        id: sidebar
        x: Math.round((view.sidebarShare - 1) * width)
        z: 1
        height: view.height
        visible: view.sidebarShare > 0
        opacity: view.sidebarShare
        workspace: view.workspace
        windowWidth: view.width
    }
    Item {
        anchors.left: sidebar.right
        anchors.right: parent.right
        height: view.height

        BrowserSplit {
            id: split
            anchors.fill: parent
            visible: view.inCode && !view.workspace.window.showingAutomations
            // A hidden composer would keep the focus, and send what is typed.
            enabled: visible
            workspace: view.workspace

            CodePage {
                anchors.fill: parent
                workspace: view.workspace
                sidebarShare: view.sidebarShare
                compactComposer: split.compactComposer
            }
        }
        Lazy {
            id: automationsPage
            objectName: "automationsPage"
            anchors.fill: parent
            anchors.topMargin: 44
            active: view.inCode && view.workspace.window.showingAutomations
            sourceComponent: AutomationsView {
                workspace: view.workspace
                headerHeight: automationsPage.y
            }
        }
        Lazy {
            anchors.fill: parent
            active: !view.inCode
            sourceComponent: ChatModePage {
                workspace: view.workspace
            }
        }
    }
}
