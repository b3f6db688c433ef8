pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What a new chat shows in place of a transcript: the mascot, and a question that opens the project picker.
Item {
    id: greeting

    required property Workspace workspace

    readonly property bool hasProject: workspace.project.hasFolder
    readonly property string opening: hasProject ? "What should we build in" : "What should we build?"
    readonly property string ending: hasProject ? workspace.projects.list.currentName + "?" : ""
    readonly property bool takesTwoLines: hasProject && oneLine.advanceWidth > width
    /// The greeting stands above the middle, as far as there is room.
    readonly property real lift: Math.min(Math.max(height - 170, 0), workspace.pane.isShown ? 64 : 172)

    function fontOf(size: int): font {
        return Qt.font({family: Look.family, pixelSize: size, letterSpacing: -0.2});
    }

    TextMetrics {
        id: oneLine
        font: greeting.fontOf(Look.greetingFont.pixelSize)
        text: `${greeting.opening} ${greeting.ending}`
    }
    BrindlarkGreeting {
        id: mascot
        x: Math.round((greeting.width - width) / 2)
        y: Math.round((greeting.height - greeting.lift - (height + 28 + question.height)) / 2)
    }
    ProjectPicker {
        id: question
        objectName: "greetingPicker"
        x: Math.round((greeting.width - width) / 2)
        y: mascot.y + mascot.height + 28
        workspace: greeting.workspace
        listBelow: (greeting.hasProject ? name : lead) as Item
        font: greeting.takesTwoLines ? greeting.fontOf(22) : oneLine.font
        tip: greeting.hasProject ? Desktop.path(greeting.workspace.project.folder) : "Choose a folder or create a project"
        background: null
        contentItem: Item {
            implicitWidth: greeting.takesTwoLines ? greeting.width : name.x + name.width
            implicitHeight: name.y + lead.height

            QuestionText {
                id: lead
                x: greeting.takesTwoLines ? Math.round((greeting.width - width) / 2) : 0
                text: greeting.opening + (greeting.hasProject && !greeting.takesTwoLines ? " " : "")
                scale: Math.max(Math.min(greeting.width / width, 1), 0.8)
                Accessible.role: Accessible.Heading
                Accessible.name: oneLine.text.trim()
            }
            QuestionText {
                id: name
                x: greeting.takesTwoLines ? Math.round((greeting.width - width) / 2) : Math.round(lead.width)
                y: greeting.takesTwoLines ? lead.height + 5 : 0
                width: Math.min(Math.ceil(implicitWidth), greeting.width)
                text: greeting.ending
                elide: Text.ElideMiddle

                Row {
                    y: Math.round(name.baselineOffset) + 5
                    spacing: 3

                    Repeater {
                        model: Math.ceil(name.contentWidth / 5)
                        delegate: Box {
                            width: 2
                            height: 2
                            radius: 1
                            color: Look.subtle
                        }
                    }
                }
            }
        }
    }

    component QuestionText: PlainText {
        font: question.font
        wrapMode: Text.NoWrap
        maximumLineCount: 1
    }
}
