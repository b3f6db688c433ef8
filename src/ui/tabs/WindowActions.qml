pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The buttons at the right end of the title line. The strip of tabs keeps clear of them.
Row {
    id: actions

    required property Workspace workspace
    /// The chat has only its least width.
    required property bool expanded

    readonly property RightPane pane: workspace.pane

    signal resizeRequested()

    y: 23 - height / 2
    rightPadding: 10
    spacing: 6
    Accessible.role: Accessible.ToolBar
    Accessible.name: "Window actions"

    Item {
        width: 29
        height: 28
        visible: actions.pane.isShown

        RoundAction {
            objectName: "expandPane"
            iconName: actions.expanded ? "arrowShrink01" : "arrowExpand01"
            title: actions.expanded ? "Restore chat width" : "Expand browser"
            onClicked: actions.resizeRequested()
        }
    }
    // It keeps its room without a chat.
    Item {
        width: 28
        height: 28

        RoundAction {
            id: share
            objectName: "shareConversation"
            visible: actions.workspace.chats.shown.hasCurrent
            iconName: "share01"
            size: 16
            title: "Share conversation"
            Accessible.role: Accessible.ButtonMenu
            onClicked: shareMenu.openBelow(share)

            MenuArea {
                id: shareMenu

                ShareMenu {
                    onEmailChosen: Desktop.email(actions.workspace.chats.shown.conversationTitle,
                        actions.workspace.replies.conversationText())
                    onFileChosen: actions.workspace.replies.saveConversation()
                }
            }
        }
    }
    RoundAction {
        objectName: "toggleChanges"
        iconName: "listTodo"
        size: 16
        title: "Changes"
        active: actions.pane.isShown ? actions.pane.changesOpen : actions.pane.inspectorVisible
        onClicked: actions.pane.toggleChanges()
    }
    Item {
        width: 30
        height: 28

        RoundAction {
            objectName: "togglePane"
            x: 2
            iconName: "sidebarRight"
            size: 15
            title: `${active ? "Hide" : "Open"} right pane (${CommandKeys.rightPane})`
            active: actions.pane.isShown
            onClicked: actions.pane.toggleRightPane()
        }
    }

    component RoundAction: Glyph {
        /// What it opens is open.
        property bool active: false

        implicitWidth: 28
        implicitHeight: 28
        radius: 14
        color: Look.foreground
        fill: active ? Look.selected : "transparent"
    }
}
