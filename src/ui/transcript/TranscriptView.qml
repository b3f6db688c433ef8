pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The lines of the chat on the screen, with the ways to move through them.
TranscriptList {
    id: view

    required property Workspace workspace

    /// Left and right of the rows, for the jump strip and the scroll bar.
    readonly property int margin: 18

    rows: workspace.transcript.rows
    topMargin: 22
    bottomMargin: 36 + 1 + 22
    transcript: workspace.transcript
    openingRow: runUnfolding.running && runUnfolding.opens ? runUnfolding.row : -1
    delegate: TranscriptRowView {
        width: view.width
        contentWidth: Math.min(view.width - 2 * view.margin, 738)
        workspace: view.workspace
        unfolding: runUnfolding
    }

    RunUnfolding {
        id: runUnfolding
        rows: view.workspace.transcript.rows
    }
    JumpToLatest {
        anchors.horizontalCenter: parent.horizontalCenter
        y: parent.height - 9 - height
        isShown: view.reading.away
        onClicked: view.reading.jumpToLatest()
    }
    ConversationIndex {
        x: view.width - 2 * view.margin > 774 ? 9 : 0
        height: view.height
        prompts: view.workspace.transcript.rows.prompts
        active: view.reading.away ? view.reading.activePrompt : count - 1
        onJumpRequested: line => view.reading.jumpToPrompt(line, Look.time(240))
    }
}
