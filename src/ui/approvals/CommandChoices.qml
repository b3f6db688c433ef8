pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The two ways to allow more than this one command: side by side, or one below the other where that doesn't fit.
Item {
    id: choices

    /// With a value of UserDecisions.CommandScope.
    signal chosen(scope: int)

    component Choice: PillButton {
        implicitHeight: 28
        horizontalPadding: 10
        fill: Look.hover
        color: Look.actionText
        opacity: enabled ? 1 : Look.disabledOpacity
    }

    implicitHeight: wholeTurn.y + wholeTurn.height

    Choice {
        id: always
        objectName: "alwaysAllowCommand"
        title: "Always allow this command"
        tip: "Remember this exact command and working directory in this chat, including after relaunch."
        onClicked: choices.chosen(UserDecisions.CommandScope.command)
    }
    Choice {
        id: wholeTurn

        readonly property bool fitsBeside: always.width + Look.gap + width <= choices.width

        objectName: "allowTurnCommands"
        x: fitsBeside ? always.width + Look.gap : 0
        y: fitsBeside ? 0 : always.height + 4
        title: "Allow all commands this turn"
        tip: "Allow pending and upcoming commands for this prompt, including commands that change project files. "
            + "Sandbox restrictions stay on."
        onClicked: choices.chosen(UserDecisions.CommandScope.turn)
    }
}
