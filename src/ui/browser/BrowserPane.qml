pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What a tab with a page shows: the toolbar, what has gone wrong, and the page.
Item {
    id: pane

    required property Workspace workspace
    required property WebTab tab

    readonly property TabPage page: tab.page

    objectName: "browserPane"
    Component.onCompleted: if (!page.canReload) toolbar.focusAddress()

    Connections {
        target: pane.workspace.pane

        function onAddressFocusRequested() {
            toolbar.focusAddress();
        }
    }

    PageToolbar {
        id: toolbar
        width: pane.width
        workspace: pane.workspace
        tab: pane.tab
        onAddressLeft: view.focusPage()
    }
    Divider {
        id: divider
        y: toolbar.height
        width: pane.width

        // Made for each load, so that it never runs backwards from the last one's end.
        Lazy {
            y: -1
            active: pane.page.isLoading
            sourceComponent: Rectangle {
                objectName: "loadingLine"
                width: divider.width * pane.page.progress
                height: 2
                radius: 1
                color: Look.primaryButton

                Behavior on width {
                    Ease {
                        duration: Look.time(160)
                    }
                }
            }
        }
    }
    Lazy {
        id: failure
        y: divider.y + divider.height
        width: pane.width
        active: pane.page.failure !== ""
        sourceComponent: FailureRow {
            page: pane.page
            onAddressWanted: toolbar.focusAddress()
        }
    }
    PageView {
        id: view
        objectName: "pageView"
        y: failure.y + failure.height
        width: pane.width
        height: pane.height - y
        page: pane.page.web

        Lazy {
            anchors.fill: parent
            active: !pane.page.site && pane.page.address === "" && !pane.page.isLoading
            sourceComponent: EmptyPage {}
        }
        Lazy {
            anchors.fill: parent
            active: pane.page.site?.needsBuild ?? false
            sourceComponent: BuildPrompt {
                workspace: pane.workspace
                tab: pane.tab
            }
        }
    }
    Lazy {
        active: pane.page.site?.asksToLeave ?? false
        sourceComponent: ExternalLinkAlert {
            page: pane.page
        }
    }
}
