pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// One TranscriptRow: chooses its view, and keeps the distance to the row above.
Item {
    id: row

    required property Workspace workspace
    required property RunUnfolding unfolding
    required property real contentWidth

    required property int index
    required property var model
    required property var content
    required property bool beginsLine
    required property bool endsLine

    readonly property var line: model.id.line
    readonly property string kind: model.id.kind
    readonly property int gap: {
        if (beginsLine)
            return index === 0 ? 0 : 36;
        if (kind === "step" || kind === "prompt" || (kind === "piece" && content.continues))
            return 0;
        return ["working", "failure", "divider"].includes(kind) ? 10 : 12;
    }
    property real light: String(line) === String(workspace.transcript.searchTarget) ? 1 : 0

    objectName: kind + " row"
    height: gap + Math.ceil(view.height)

    Behavior on light {
        id: fading
        Ease {
            duration: fading.targetValue === 0 ? Look.time(280) : 0
        }
    }
    Lazy {
        x: view.x
        width: view.width
        y: row.beginsLine ? row.gap : 0
        height: row.height - y
        // Over the text, whose ground is opaque.
        z: 1
        active: row.light > 0
        sourceComponent: SearchHighlight {
            opacity: row.light
            isFirst: row.beginsLine
            isLast: row.endsLine
        }
    }
    Lazy {
        id: view
        x: Math.round((row.width - width) / 2)
        y: row.gap
        width: row.contentWidth
        sourceComponent: ({prompt, piece, activity, step, actions, working, failure, divider})[row.kind]
    }

    Component {
        id: prompt
        Column {
            spacing: 10

            Lazy {
                objectName: "lineAttachments"
                width: row.contentWidth
                visible: active
                active: row.content.showsSources
                sourceComponent: SourceStrip {
                    readonly property SourceChips chips: row.workspace.attachments.chips

                    model: chips.ofLine(row.line)
                    onOpened: index => chips.reviewInLine(row.line, index)
                }
            }
            PromptBubble {
                x: 30
                width: row.contentWidth - x
                visible: text !== ""
                workspace: row.workspace
                lineID: row.line
                text: row.content.text
                created: row.content.created
                hasFailure: row.content.hasFailure
                part: row.content.part
                isFirst: row.content.isFirst
                isLast: row.content.isLast
            }
        }
    }
    Component {
        id: piece
        ReplyPieceView {
            workspace: row.workspace
            piece: row.content
        }
    }
    Component {
        id: activity
        ActivityHeadingButton {
            heading: row.content.heading
            openness: row.unfolding.openness(row.line, row.content.run, row.content.isExpanded)
            onClicked: row.unfolding.toggle(row.index, row.line, row.content.run, row.content.isExpanded)
        }
    }
    Component {
        id: step
        ActivityStepRow {
            step: row.content.step
            opensFile: row.content.opensFile
            isFirst: row.content.index === 0
            stepCount: row.content.count
            openness: row.unfolding.openness(row.line, row.content.run, true)
            onFileRequested: row.workspace.transcript.steps.openActivityFile(row.content.step.file)
        }
    }
    Component {
        id: actions
        Column {
            spacing: 10

            ReplyActions {
                width: row.contentWidth
                workspace: row.workspace
                lineID: row.line
                modelRequests: row.content.modelRequests
                showsResult: row.content.showsResult
            }
            Lazy {
                objectName: "replySponsor"
                width: row.contentWidth
                active: String(row.line) === String(row.workspace.sponsors.reply.replySponsor)
                sourceComponent: Sponsor {
                    slot: row.workspace.sponsors.reply.slot
                }
            }
        }
    }
    Component {
        id: working
        WorkingText {
            objectName: "working"
            title: row.content
            font: Look.messageFont

            FadeIn on opacity {}
        }
    }
    Component {
        id: failure
        InterruptedTurn {
            workspace: row.workspace
            lineID: row.line
            reason: row.content.reason
            latest: row.content.latest
            isPrompt: row.content.isPrompt
            hasBuildIssue: row.content.hasBuildIssue
            referencePath: row.content.referencePath
        }
    }
    Component {
        id: divider
        ProjectDivider {
            name: row.content.name
            path: row.content.path
        }
    }
}
