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
    readonly property bool isAnswering: workspace.turn.isRunning && !workspace.turn.inBackground

    objectName: "browserPane"
    Component.onCompleted: if (!page.canReload) toolbar.focusAddress()

    Connections {
        target: pane.workspace.pane

        function onAddressFocusRequested() {
            toolbar.focusAddress();
        }
    }

    Sight {
        id: sight
    }
    LiveRefresh {
        page: sight.isOnScreen ? pane.page : null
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
            sourceComponent: Box {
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
    Lazy {
        id: issue
        y: failure.y + failure.height
        width: pane.width
        // An agent at work may be about to mend it.
        active: !!pane.page.site?.issueSummary && !pane.page.site.needsBuild && !pane.page.isLoading && !failure.active
            && !pane.isAnswering
        sourceComponent: PreviewIssueBar {
            summary: pane.page.site.issueSummary
            location: pane.page.site.issueLocation
            onFixRequested: pane.workspace.preview.fix.askToFix(pane.page.site)
            onDismissed: pane.page.site.dismissIssue()
        }
    }
    PageView {
        id: view
        objectName: "pageView"
        y: issue.y + issue.height
        width: pane.width
        height: pane.height - y
        focus: true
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
                isAnswering: pane.isAnswering
            }
        }
        Lazy {
            anchors.fill: parent
            active: pane.workspace.preview.picker.isPicking
            sourceComponent: PreviewPicker {
                picker: pane.workspace.preview.picker
                onClicked: SecondPresses.noteChange()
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
