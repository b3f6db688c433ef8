pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The approval modes to choose from, a page that explains them, and the commands that are allowed without asking.
Column {
    id: panel

    required property AccessMode mode
    /// The Access in force.
    required property int access
    required property bool isRunning

    readonly property var modes: [AccessEnum.Access.ask, AccessEnum.Access.automatic, AccessEnum.Access.full]
    readonly property bool showsModes: mode.canChange && !help
    property bool help: false
    /// The Access that the arrow keys have chosen, or -1.
    property int highlighted: -1

    signal chosen(choice: int)
    signal revokeRequested()
    signal closeRequested()

    function isAvailable(choice: int): bool {
        return choice !== AccessEnum.Access.full || mode.canBeFull;
    }

    function step(offset: int) {
        if (!showsModes)
            return;
        const reachable = modes.filter(isAvailable);
        const index = Math.max(reachable.indexOf(highlighted < 0 ? access : highlighted), 0);
        highlighted = reachable[Math.min(Math.max(index + offset, 0), reachable.length - 1)];
        // From a button that Tab has reached, which would take Return.
        forceActiveFocus();
    }

    function chooseByKey(event: KeyEvent) {
        event.accepted = showsModes && highlighted >= 0 && isAvailable(highlighted) && !event.isAutoRepeat;
        if (event.accepted)
            chosen(highlighted);
    }

    function meaningOf(choice: int): string {
        if (choice === AccessEnum.Access.ask)
            return "Review file changes and commands before they run.";
        if (choice === AccessEnum.Access.automatic)
            return "Run commands, edit and delete files in this project.";
        if (mode.canBeFull)
            return "Use files, commands and the internet without asking.";
        return isRunning ? "Available after this turn" : "Choose a project first";
    }

    function descriptionOf(choice: int): string {
        if (choice === AccessEnum.Access.ask && mode.willInterrupt)
            return "Pause this run and require approval when you continue.";
        if (choice === AccessEnum.Access.automatic && mode.editsLabel !== "")
            return "Run commands automatically in this project.";
        if (!isAvailable(choice))
            return isRunning ? "Available after this turn." : "Choose a project to enable full access.";
        return meaningOf(choice);
    }

    component Paragraph: PlainText {
        width: parent.width
        font: Look.detailFont
        lineHeightMode: Text.FixedHeight
        lineHeight: 17
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }

    objectName: "accessPanel"
    focus: true
    Accessible.role: Accessible.Dialog
    Accessible.name: "Approval mode"
    Keys.onUpPressed: step(-1)
    Keys.onDownPressed: step(1)
    Keys.onReturnPressed: event => chooseByKey(event)
    Keys.onEnterPressed: event => chooseByKey(event)
    Keys.onEscapePressed: help ? help = false : closeRequested()

    Item {
        width: panel.width
        height: 36
        visible: panel.mode.commandLabel !== ""

        Icon {
            x: 8
            anchors.verticalCenter: parent.verticalCenter
            name: "computerTerminal01"
            color: Look.accent
        }
        PlainText {
            x: 30
            anchors.verticalCenter: parent.verticalCenter
            text: panel.mode.commandLabel
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
        ResponseButton {
            objectName: "revokeAll"
            anchors.right: parent.right
            anchors.rightMargin: 2
            anchors.verticalCenter: parent.verticalCenter
            padding: 6
            title: "Revoke all"
            tip: "Revoke project command access and forget this chat’s saved commands."
            color: Look.actionText
            onClicked: panel.revokeRequested()
        }
    }
    Item {
        width: panel.width
        height: 9
        visible: panel.mode.commandLabel !== "" && panel.mode.canChange

        Divider {
            y: 4
            width: parent.width
        }
    }
    Item {
        width: panel.width
        height: 29
        visible: panel.mode.canChange

        IconLabel {
            readonly property bool namesGrant: !panel.help && panel.mode.editsLabel !== ""

            x: 8
            width: helpButton.x - x
            height: parent.height
            title: panel.help ? "Approval settings" : panel.mode.editsLabel || "How should actions be approved?"
            iconName: namesGrant ? "tick02" : ""
            color: namesGrant ? Look.actionText : Look.subtle
            Accessible.role: Accessible.StaticText
            Accessible.name: title
            Accessible.selected: namesGrant
        }
        ResponseButton {
            id: helpButton
            objectName: "accessHelp"
            anchors.right: parent.right
            anchors.rightMargin: 2
            anchors.verticalCenter: parent.verticalCenter
            horizontalPadding: 6
            verticalPadding: 3
            title: panel.help ? "Back" : "Learn more"
            font: Qt.font({family: Look.family, pixelSize: Look.controlFont.pixelSize, underline: true})
            color: Look.subtle
            onClicked: {
                panel.highlighted = -1;
                panel.help = !panel.help;
                panel.forceActiveFocus();
            }
        }
    }
    Column {
        x: 8
        width: panel.width - 2 * x
        height: Math.max(implicitHeight, 129)
        visible: panel.mode.canChange && panel.help
        spacing: 10

        Paragraph {
            text: "Approve for me runs commands automatically in this project. Commands can edit and delete project "
                + "files. The sandbox restricts internet access and writes outside the project."
        }
        Paragraph {
            text: "Always allow saves the exact command for this chat. Full access ends when you leave the chat. The "
                + "system manages folder access separately."
        }
    }
    Repeater {
        model: panel.modes

        AccessRow {
            required property int modelData

            width: panel.width
            visible: panel.showsModes
            enabled: panel.isAvailable(modelData)
            title: panel.mode.nameOf(modelData)
            description: panel.descriptionOf(modelData)
            tip: panel.meaningOf(modelData)
            warns: modelData === AccessEnum.Access.full
            isSelected: modelData === panel.access && panel.mode.editsLabel === ""
            isHighlighted: modelData === panel.highlighted
            onHoveredChanged: if (hovered) panel.highlighted = -1
            onClicked: panel.chosen(modelData)
        }
    }
}
