pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// One tool call, beside its part of the rule that runs along all steps.
Item {
    id: row

    /// An ActivityStep.
    required property var step
    /// False for a file outside the project, or in one that the chat has left.
    required property bool opensFile
    required property bool isFirst
    required property int stepCount
    /// From 0 to 1 while the run opens.
    required property real openness

    readonly property string fileName: step.file.split("/").filter(part => part).pop() ?? ""
    readonly property int gap: isFirst ? 5 : 7
    readonly property real room: line.width - caption.x - (status.width > 0 ? status.width + 5 : 0)

    signal fileRequested()

    objectName: "step"
    // The steps of a long run only fade: while they were flat, the list would build them all.
    implicitHeight: Math.ceil((gap + line.height) * (stepCount > 30 ? 1 : openness))
    opacity: openness
    clip: openness < 1
    Accessible.role: Accessible.StaticText
    Accessible.name: [step.caption, fileName, step.status].filter(part => part).join(" ")

    Box {
        x: 8
        y: row.isFirst ? row.gap : 0
        width: 1
        height: parent.height - y
        color: Look.hairline
    }
    Item {
        id: line
        x: 8 + 14
        y: row.gap
        width: parent.width - x
        height: 26

        ToolIcon {
            anchors.verticalCenter: parent.verticalCenter
            group: row.step.group
            reads: row.step.reads
        }
        ActivityLabel {
            id: caption
            x: 16 + 3 + 5
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(Math.ceil(implicitWidth), row.room)
            text: row.step.caption
            isWorking: row.step.isHighlighted
        }
        Lazy {
            id: file
            x: caption.x + caption.width + (active ? 5 : 0)
            anchors.verticalCenter: parent.verticalCenter
            width: Math.max(Math.min(Math.ceil(implicitWidth), row.room - caption.width - 5), 0)
            active: row.fileName !== ""
            sourceComponent: row.opensFile ? fileButton : fileLabel
        }
        TabularText {
            id: status
            x: file.x + file.width + 5
            anchors.verticalCenter: parent.verticalCenter
            text: row.step.status
            font: Look.messageFont
            color: row.step.state === "failed" ? Look.orange : row.step.state === "waiting" ? Look.actionText : Look.subtle
        }
        Tip {
            text: row.step.tip
        }
    }

    Component {
        id: fileButton

        StepFileButton {
            title: row.fileName
            tip: row.step.file
            onClicked: row.fileRequested()
        }
    }
    Component {
        id: fileLabel

        ActivityLabel {
            text: row.fileName
            elide: Text.ElideMiddle
        }
    }
}
