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
