pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Shows the approval mode in force, opens the panel that changes it, and asks before it grants full access.
ResponseButton {
    id: picker

    required property Workspace workspace
    /// Only the icon.
    property bool compact: false
    /// The width that it may take. When its name needs more, it shows its icon.
    property real room: Infinity

    readonly property AccessMode mode: workspace.approvals.mode
    readonly property int access: workspace.approvals.state.access
    readonly property bool isFull: access === AccessEnum.Access.full
    readonly property bool showsName: !compact && name.implicitWidth + 2 * horizontalPadding <= room
    /// The `accessContext` in which the panel was opened.
    property var context
    property bool confirm: false

    function choose(choice: int) {
        panel.close();
        if (choice === AccessEnum.Access.full && !isFull)
            confirm = true;
        else
            mode.change(choice);
    }

    function revoke() {
        panel.close();
        mode.clearCommands();
    }

    objectName: "accessPicker"
    implicitWidth: compact ? 28 : (showsName ? name.implicitWidth : shield.width) + 2 * horizontalPadding
    implicitHeight: 28
    horizontalPadding: compact ? 0 : 7
    radius: 14
    color: isFull ? Look.orange : mode.commandLabel !== "" ? Look.actionText : Look.subtle
    fill: panel.visible ? Look.selected : "transparent"
    enabled: !workspace.project.needsReconnect && (mode.canChange || mode.commandLabel !== "")
    title: "Approval mode"
    tip: mode.label
    onClicked: {
        context = workspace.project.accessContext;
        panel.open();
    }

    contentItem: Item {
        ModeLabel {
            id: name
            anchors.verticalCenter: parent.verticalCenter
            visible: picker.showsName
            value: picker.mode.label
            color: picker.color
        }
        Icon {
            id: shield

            readonly property bool editsOnly: picker.mode.editsLabel !== ""
            readonly property bool asks: picker.access === AccessEnum.Access.ask

            anchors.centerIn: parent
            visible: !picker.showsName
            name: picker.isFull ? "shieldAlert" : asks || editsOnly ? "shield01" : "shieldCheck"
            size: 16
            color: picker.color

            Icon {
                anchors.centerIn: parent
                anchors.alignWhenCentered: false
                name: shield.editsOnly ? "pencilEdit01" : shield.asks ? "computerTerminal01" : ""
                size: shield.editsOnly ? 9 : 8
                color: picker.color
            }
        }
    }

    Popover {
        id: panel
        above: true
        alignment: Qt.AlignLeft
        width: Math.min(400, picker.Window.width - 2 * margins)
        horizontalPadding: 6
        verticalPadding: 5
        contentItem: Lazy {
            active: panel.visible
            sourceComponent: AccessPanel {
                mode: picker.mode
                access: picker.access
                isRunning: picker.workspace.turn.isRunning
                onChosen: choice => picker.choose(choice)
                onRevokeRequested: picker.revoke()
                onCloseRequested: panel.close()
            }
        }
    }
    ComposerPanel {
        workspace: picker.workspace
        popup: panel
        onOutdated: picker.confirm = false
    }
    Lazy {
        active: picker.confirm
        sourceComponent: Alert {
            visible: true
            title: "Allow full access for this chat?"
            message: "Brindlark can run commands, read, change or delete files anywhere your computer permits, and "
                + "send data over the internet without further approval. Only use this with trusted projects and "
                + "instructions."
            confirmTitle: "Allow full access"
            destructive: true
            onConfirmed: picker.mode.grantFull(picker.context)
            onClosed: picker.confirm = false
        }
    }
}
