pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What the user can do with a finished reply.
Item {
    id: actions

    required property Workspace workspace
    required property var lineID
    /// A count, or undefined.
    property var modelRequests
    /// This is the newest reply that has saved files.
    property bool showsResult: false

    readonly property real pillsRoom: pills.implicitWidth > 0 ? pills.implicitWidth + Look.gap : 0

    function text(): string {
        return workspace.replies.textOf(lineID);
    }

    implicitWidth: pillsRoom + buttons.implicitWidth
    implicitHeight: pillsRoom > 0 ? pills.implicitHeight : buttons.implicitHeight

    Lazy {
        id: pills
        active: actions.showsResult
        sourceComponent: ProjectResultActions {
            offersPreview: actions.workspace.preview.site.hasSite
            offersChanges: true
            onResultRequested: preview => actions.workspace.preview.site.showResult(preview)
        }
    }
    Row {
        id: buttons
        x: actions.pillsRoom
        anchors.verticalCenter: parent.verticalCenter
        spacing: 2
        opacity: 0.8

        CopyButton {
            id: copy
            objectName: "copyReply"
            title: "Copy reply"
            color: Look.subtle
            onClicked: copy.copy(actions.text())
        }
        Glyph {
            id: share
            objectName: "shareReply"
            iconName: "share01"
            title: "Share reply"
            color: Look.subtle
            onClicked: shareMenu.openBelow(share)

            MenuArea {
                id: shareMenu

                ShareMenu {
                    onEmailChosen: Desktop.email(actions.workspace.chats.shown.conversationTitle, actions.text())
                    onFileChosen: actions.workspace.replies.saveAsFile(actions.lineID)
                }
            }
        }
        Glyph {
            id: more
            objectName: "moreActions"
            iconName: "moreHorizontal"
            title: "More actions"
            color: Look.subtle
            onClicked: moreMenu.openBelow(more)

            MenuArea {
                id: moreMenu

                PopupMenu {
                    MenuRow {
                        iconName: "gitBranch"
                        title: "Branch in new chat"
                        enabled: actions.workspace.turn.status === ""
                        onTriggered: actions.workspace.chats.branch(actions.lineID)
                    }
                    MenuRow {
                        iconName: "quoteUp"
                        title: "Quote in reply"
                        onTriggered: actions.workspace.replies.quote(actions.lineID)
                    }
                    MenuRow {
                        visible: actions.modelRequests !== undefined
                        iconName: "barChart"
                        title: actions.modelRequests === 1 ? "1 model request" : `${actions.modelRequests} model requests`
                        onTriggered: actions.workspace.window.settings(WindowState.SettingsPage.usage)
                    }
                    MenuRow {
                        iconName: "search01"
                        title: "Search in chats"
                        onTriggered: actions.workspace.window.searchOpen = true
                    }
                }
            }
        }
    }
}
