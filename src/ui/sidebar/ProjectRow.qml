pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// A project in the sidebar. A click folds its chats, or begins its first one.
SidebarItem {
    id: row

    required property url folder
    /// A second line, for a project whose name is not enough.
    required property string path
    required property bool hasChats
    required property bool collapsed

    objectName: "project " + title
    implicitHeight: Math.max(Math.ceil(lines.height), 28) + 4
    mainButton: button
    menu: SidebarProjectMenu {
        workspace: row.workspace
        folder: row.folder
    }

    BaseButton {
        id: button
        x: row.inset
        width: actions.x - (actions.active ? 2 : 0) - x
        height: row.height
        radius: 9
        title: (!row.hasChats ? "New chat in " : row.collapsed ? "Expand " : "Collapse ") + row.title
        tip: Desktop.path(row.folder)
        focusPolicy: row.tabPolicy
        onClicked: {
            if (row.hasChats)
                row.workspace.projects.sidebar.toggleProject(row.folder);
            else
                row.workspace.chats.startChatIn(row.folder);
        }

        Icon {
            x: 8
            anchors.verticalCenter: parent.verticalCenter
            name: row.collapsed ? "folder01" : "folderOpen"
            size: 16
            color: Look.actionText
        }
        Column {
            id: lines
            x: 33
            anchors.verticalCenter: parent.verticalCenter
            width: button.width - x
            spacing: 1

            OneLine {
                text: row.title
                font: Look.sidebarFont
                color: Look.actionText
            }
            OneLine {
                visible: text !== ""
                text: row.path
                font: Look.captionFont
                color: Look.subtle
            }
        }
    }
    Lazy {
        id: actions
        x: row.width - row.inset - 8 - width
        anchors.verticalCenter: parent.verticalCenter
        active: row.isAttended || opacity > 0
        opacity: row.isAttended ? 1 : 0
        sourceComponent: Row {
            spacing: 2

            RowButton {
                objectName: "projectActions"
                title: "Project actions"
                iconName: "moreHorizontal"
                focusPolicy: row.tabPolicy
                Accessible.role: Accessible.ButtonMenu
                onClicked: row.openMenuBelow(this)
            }
            RowButton {
                objectName: "newChatInProject"
                title: "New chat in " + row.title
                iconName: "pencilEdit02"
                focusPolicy: row.tabPolicy
                onClicked: row.workspace.chats.startChatIn(row.folder)
            }
        }

        Behavior on opacity {
            Ease {
                duration: Look.time(120)
            }
        }
    }

    component OneLine: PlainText {
        width: parent.width
        wrapMode: Text.NoWrap
        maximumLineCount: 1
        elide: Text.ElideMiddle
    }
    component RowButton: Glyph {
        implicitHeight: 25
        size: 13
        color: Look.actionText
    }
}
