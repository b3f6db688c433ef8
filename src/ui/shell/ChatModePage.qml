import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The general chat, with a button that leads back to a coding turn while one runs.
Item {
    id: page

    required property Workspace workspace

    SideChat {
        objectName: "chatModePage"
        anchors.fill: parent
        workspace: page.workspace
        session: page.workspace.sideChats.chatSession
    }
    TitleLine {
        width: page.width

        ResponseButton {
            objectName: "backToCode"
            anchors.centerIn: parent
            visible: page.workspace.turn.isRunning
            horizontalPadding: 10
            verticalPadding: 5
            title: page.workspace.approvals.state.hasPending ? "Review approval in Code" : "Running in Code"
            onClicked: {
                if (page.workspace.turn.inBackground)
                    page.workspace.chats.showRun();
                page.workspace.window.mode = WindowState.Mode.code;
            }
        }
    }
}
