pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The composer of the general chat.
MessageComposer {
    id: composer

    required property Workspace workspace
    required property SideChatSession session

    draft: session.message
    chatModel: session.model
    effort: session.effort
    canChooseModel: !session.pending
    preferences: workspace.preferences
    dictation: workspace.dictation
    editorName: "Ask Brindlark"
    placeholder: ChatGreeting.placeholder
    tools: PlusButton {
        title: "Chat options"

        PopupMenu {
            above: true

            MenuRow {
                objectName: "chatUsage"
                title: "Usage…"
                onTriggered: composer.workspace.window.settings(WindowState.SettingsPage.usage)
            }
            MenuRow {
                objectName: "newConversation"
                title: "New chat"
                enabled: !composer.session.pending
                onTriggered: composer.workspace.chats.startChat()
            }
            MenuRow {
                objectName: "chatAccountSettings"
                title: "Account settings…"
                onTriggered: composer.workspace.window.settings(WindowState.SettingsPage.general)
            }
        }
    }
    onSendRequested: session.send()
    onModelChosen: chosen => session.select(chosen, preferences.confirmedAdult)
    onEffortChosen: chosen => session.selectEffort(chosen)
    Component.onCompleted: takeFocus()

    Connections {
        target: composer.session

        function onFocusRequested() {
            composer.takeFocus();
        }

        function onOpened() {
            composer.modelMenu.close();
        }

        function onPendingChanged() {
            composer.modelMenu.close();
        }
    }
}
