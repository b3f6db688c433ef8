pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The chat on the screen, or the greeting without one, above what the user writes and decides.
Item {
    id: column

    required property Workspace workspace
    /// Of the title line above it.
    property real headerHeight: 46
    property alias compactComposer: composerColumn.compactComposer

    readonly property real innerWidth: width - 2 * 18

    // Whatever has the focus gets a key first.
    Keys.onEscapePressed: event => {
        // A key that is still held has closed a panel just now.
        event.accepted = !event.isAutoRepeat && workspace.turn.isRunning && !workspace.turn.inBackground
            && !workspace.pane.changesOpen;
        if (event.accepted)
            workspace.turn.interrupt();
    }
    Keys.onPressed: event => {
        if (transcript.active)
            (transcript.item as TranscriptView).turnPage(event);
    }

    Item {
        width: parent.width
        height: Math.max(foot.y, 0)

        Lazy {
            objectName: "greeting"
            x: 18
            width: column.innerWidth
            height: parent.height
            active: !column.workspace.chats.shown.hasCurrent
            sourceComponent: ProjectGreeting {
                workspace: column.workspace

                FadeIn on opacity {}
            }
        }
        // It does not fade in: a chat is there to be read at once.
        Lazy {
            id: transcript
            anchors.fill: parent
            active: column.workspace.chats.shown.hasCurrent
            sourceComponent: TranscriptView {
                workspace: column.workspace
                headerHeight: column.headerHeight
            }
        }
    }
    Column {
        id: foot
        x: 18
        y: column.height - height
        width: column.innerWidth

        Lazy {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(column.innerWidth, 760)
            active: column.workspace.window.error !== ""
            visible: active
            sourceComponent: ErrorBanner {
                error: column.workspace.window.error
                onDismissed: column.workspace.window.dismissError()
            }
        }
        Lazy {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(column.innerWidth, 738)
            active: column.workspace.turn.inBackground
            visible: active
            sourceComponent: BackgroundRunButton {
                run: column.workspace.transcript.backgroundRun
                onClicked: column.workspace.chats.showRun()

                FadeIn on opacity {}
            }
        }
        ComposerColumn {
            id: composerColumn
            objectName: "composerColumn"
            width: column.innerWidth
            room: column.height - y
            workspace: column.workspace
            area: column
        }
    }
}
