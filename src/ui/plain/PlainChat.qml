pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Controls.Basic
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// A project, its chats and what is said in one of them, without any dress.
RowLayout {
    id: view

    required property Workspace workspace

    Keys.onEscapePressed: event => { if (!event.isAutoRepeat && !workspace.turn.inBackground) workspace.turn.stop() }

    ColumnLayout {
        Layout.maximumWidth: 220
        Layout.margins: Look.gap

        TextField {
            id: folder
            objectName: "folder"
            Layout.fillWidth: true
            placeholderText: "Project folder"
            text: String(view.workspace.project.folder).replace("file://", "")
            onAccepted: view.workspace.chats.moveDraftToEmptyChat("file://" + text)
        }
        PushButton {
            objectName: "newChat"
            title: "New chat"
            onClicked: view.workspace.chats.select()
        }
        ListView {
            Layout.fillWidth: true
            Layout.fillHeight: true
            clip: true
            model: view.workspace.chats.shown.chats
            delegate: PushButton {
                id: chat

                required property var model

                objectName: "chat " + title
                visible: String(model.folder) === String(view.workspace.project.folder)
                height: visible ? implicitHeight : 0
                title: model.title
                onClicked: view.workspace.chats.select(chat.model.id)
            }
        }
    }

    ColumnLayout {
        Layout.fillWidth: true
        Layout.margins: Look.gap

        PlainText {
            objectName: "error"
            Layout.fillWidth: true
            visible: text !== ""
            text: view.workspace.window.error
        }
        ListView {
            Layout.fillWidth: true
            Layout.fillHeight: true
            clip: true
            spacing: Look.gap
            model: view.workspace.chats.shown.lines
            delegate: PlainText {
                required property int index
                required property var model
                readonly property var steps: model.steps.map(step => "› " + step.title + " " + step.detail)

                objectName: "line " + index
                width: ListView.view.width
                color: model.user ? Look.accent : Look.foreground
                text: [...steps, model.text, model.failure].filter(part => part).join("\n")
            }
            onCountChanged: positionViewAtEnd()
        }
        Repeater {
            model: view.workspace.approvals.state.cards
            delegate: ColumnLayout {
                id: card

                required property int index
                required property var model
                readonly property UserDecisions decisions: view.workspace.approvals.decisions

                // One at a time, in their order. Those of another chat wait until the user comes back to it.
                visible: index === 0 && view.workspace.sending.canSteer
                Layout.fillWidth: true

                ScrollView {
                    Layout.fillWidth: true
                    Layout.maximumHeight: 160

                    PlainText {
                        objectName: "request"
                        text: card.model.title + "\n" + card.model.details
                    }
                }
                RowLayout {
                    PushButton {
                        objectName: "allow"
                        title: "Allow"
                        onClicked: card.decisions.decide(card.model.id, true, UserDecisions.EditScope.once)
                    }
                    PushButton {
                        objectName: "remember"
                        visible: card.decisions.canGrantCommands(card.model.id)
                        title: "Remember this command"
                        onClicked: card.decisions.allowCommands(card.model.id, UserDecisions.CommandScope.command)
                    }
                    PushButton {
                        objectName: "deny"
                        title: "Deny"
                        onClicked: card.decisions.decide(card.model.id, false, UserDecisions.EditScope.once)
                    }
                }
            }
        }
        PlainText {
            objectName: "status"
            text: view.workspace.window.notice || view.workspace.turn.status
        }
        ComposerColumn {
            Layout.fillWidth: true
            workspace: view.workspace
            area: view
        }
    }
}
