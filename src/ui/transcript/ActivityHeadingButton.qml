import QtQuick
import Brindlark.Ui

/// Sums up a run of tool calls, and shows or hides its steps.
BaseButton {
    id: button

    /// An ActivityHeading.
    required property var heading
    /// From 0 while the steps are hidden to 1.
    required property real openness

    objectName: "activity"
    implicitHeight: 28
    title: heading.title
    Accessible.description: (openness > 0 ? "Expanded" : "Collapsed") + ". Show or hide tool calls"

    ToolIcon {
        anchors.verticalCenter: parent.verticalCenter
        // Several steps have the icon of a plan.
        group: button.heading.group ?? "plan"
    }
    ActivityLabel {
        id: label
        x: 16 + 7
        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(Math.ceil(implicitWidth), button.width - x - 7 - arrow.width)
        text: button.title
        isWorking: button.heading.isWorking
    }
    Icon {
        id: arrow
        x: label.x + label.width + 7
        anchors.verticalCenter: parent.verticalCenter
        name: "arrowRight01"
        size: 9
        color: Look.subtle
        rotation: 90 * button.openness
    }
}
