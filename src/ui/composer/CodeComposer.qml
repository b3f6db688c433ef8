pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The composer of the coding chat.
MessageComposer {
    id: composer

    required property Workspace workspace

    readonly property Attachments attachments: workspace.attachments
    readonly property bool hasAttachments: attachments.chips.draftHasAny
    readonly property bool hasCard: workspace.approvals.state.hasPending && !workspace.turn.inBackground
    readonly property bool isDisconnected: workspace.project.needsReconnect && workspace.project.hasFolder

    code: true
    draft: workspace.composer.message
    action: workspace.sending.composerAction
    steers: workspace.sending.canSteer
    chatModel: workspace.composer.codeModel
    effort: workspace.composer.effort
    canChooseModel: !workspace.turn.isRunning
    preferences: workspace.preferences
    dictation: workspace.dictation
    editorName: "Work with Brindlark"
    placeholder: steers ? "Steer Brindlark" : workspace.chats.shown.hasCurrent ? editorName : "Do anything"
    minimumLines: workspace.pane.isShown && !hasAttachments ? 3 : 2
    maximumLines: hasCard ? 4 : 10
    spacing: hasAttachments ? 9 : 14
    status: [
        ComputerStatus {
            objectName: "computerStatus"
            width: parent.width
            computer: composer.workspace.computer
        },
        Item {
            objectName: "attachmentStrip"
            width: parent.width
            height: strip.y + strip.height
            visible: composer.hasAttachments

            Lazy {
                id: strip
                x: 1
                y: -3
                width: parent.width - 2 * x
                active: composer.hasAttachments
                sourceComponent: SourceStrip {
                    model: composer.attachments.chips.ofDraft
                    removable: true
                    onOpened: index => composer.attachments.chips.reviewInDraft(index)
                    onRemoved: source => composer.attachments.imports.removeAttachment(source)
                }
            }
        }
    ]
    tools: [
        PlusButton {
            title: "Project options"

            ProjectOptions {
                workspace: composer.workspace
            }
        },
        ReconnectChip {
            visible: composer.isDisconnected
            width: Math.min(implicitWidth, composer.toolsWidth - x)
            workspace: composer.workspace
        },
        AccessPicker {
            visible: !composer.isDisconnected
            room: composer.toolsWidth - x
            compact: composer.compact
            workspace: composer.workspace
        }
    ]
    filePaste: FilePaste {
        onFilesPasted: files => composer.attachments.imports.addFiles(files)
        onPicturePasted: bytes => composer.attachments.imports.pasteImage(bytes)
    }
    onSendRequested: workspace.sending.send()
    onActionTriggered: workspace.sending.runComposerAction()
    onModelChosen: chosen => workspace.composer.selectCodeModel(chosen, preferences.confirmedAdult)
    onEffortChosen: chosen => workspace.composer.changeEffort(chosen)
    // It takes the keyboard from nothing that is shown beside the chat.
    Component.onCompleted: if (!workspace.pane.isShown) takeFocus()

    FileDropTarget {
        anchors.fill: parent
        imports: composer.attachments.imports
    }
    Connections {
        target: composer.workspace.composer

        function onFocusRequested() {
            composer.takeFocus();
        }
    }
    ComposerPanel {
        workspace: composer.workspace
        popup: composer.modelMenu
    }
}
