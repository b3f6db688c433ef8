pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What a new tab shows: a field for a file or an address, and below it what that finds, or what else can be opened.
Item {
    id: view

    required property Workspace workspace
    required property WebTab tab

    readonly property Launcher launcher: workspace.pane.launcher
    readonly property bool hasQuery: launcher.query !== ""
    readonly property bool isNarrow: width < 530

    objectName: "launcher"
    Component.onCompleted: field.forceActiveFocus()

    Connections {
        target: view.workspace.pane

        function onAddressFocusRequested() {
            field.forceActiveFocus();
            field.selectAll();
        }
        // A pane that opens again before it has slid out still has this view.
        function onShownChanged() {
            if (view.workspace.pane.isShown)
                field.forceActiveFocus();
        }
    }

    FileHistoryButtons {
        id: history
        padding: 10
        visible: view.tab.canGoForward
        tab: view.tab
    }
    Box {
        id: capsule

        readonly property real centredY: (view.height - (view.isNarrow ? 306 : 210)) / 2

        x: Math.round((view.width - width) / 2)
        y: Math.round(Math.max(view.hasQuery ? 24 : centredY, history.visible ? history.height : 0))
        width: Math.min(view.width - 2 * 24, 576)
        height: 49
        radius: height / 2
        color: Look.selected

        LineField {
            id: field
            objectName: "launcherField"
            anchors.fill: parent
            leftPadding: 17 + 14 + 9
            rightPadding: 17
            plain: true
            placeholderText: "Search files or enter a URL"
            text: view.tab.search
            onTextChanged: view.tab.search = text
            onAccepted: view.launcher.submit()
            Keys.onEscapePressed: event => {
                event.accepted = text !== "";
                view.tab.search = "";
            }
            Keys.onDownPressed: view.launcher.moveSelection(1)
            Keys.onUpPressed: view.launcher.moveSelection(-1)
        }
        Icon {
            x: 17
            anchors.verticalCenter: parent.verticalCenter
            name: "search01"
            color: Look.subtle
        }
    }
    Lazy {
        anchors.top: capsule.bottom
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 20
        // Room for the highlights and focus rings, which reach beyond their buttons.
        x: capsule.x - 4
        width: capsule.width + 8
        sourceComponent: view.hasQuery ? results : tiles
    }

    Component {
        id: results

        LauncherResults {
            inset: 4
            pane: view.workspace.pane
            tab: view.tab
        }
    }
    Component {
        id: tiles

        LauncherTiles {
            inset: 4
            workspace: view.workspace
            tab: view.tab
            isNarrow: view.isNarrow
        }
    }
}
