pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The lower end of a coding chat: what waits for the user's answer, and below it the composer.
Item {
    id: column

    required property Workspace workspace
    /// The chat's whole area, inside which the model menu stays.
    required property Item area
    /// For a narrow chat beside the right pane.
    property bool compactComposer: false
    /// The height that it may take. A long draft gives way to the cards, whose tops say what is asked.
    property real room: area.height

    readonly property bool hasPending: workspace.approvals.state.hasPending
    readonly property real bottomPadding: workspace.pane.isShown ? 18 : 16

    // What comes and goes by itself below the approval card, and so moves it.
    readonly property real heightBelowApproval: lower.height - composer.height

    implicitHeight: stack.height + bottomPadding
    onHeightBelowApprovalChanged: approval.noteMove()
    onHasPendingChanged: if (!hasPending) workspace.composer.requestFocus()

    Column {
        id: stack
        x: Math.round((column.width - width) / 2)
        width: Math.min(column.width, 736)
        spacing: 10

        PendingApproval {
            id: approval
            width: parent.width
            workspace: column.workspace
        }
        Column {
            id: lower
            width: parent.width

            WorkingBanner {
                objectName: "workingBanner"
                width: parent.width
                banner: column.workspace.sponsors.banner
            }
            Lazy {
                width: parent.width
                active: !column.workspace.chats.shown.hasCurrent
                sourceComponent: ProjectBar {
                    workspace: column.workspace

                    FadeIn on opacity {}
                }
            }
            PendingQuestion {
                width: parent.width
                // It must not push a command out of the window while "Allow once" stays in it.
                room: !approval.visible ? Infinity
                    : column.area.height - approval.height - stack.spacing - composer.minimumHeight
                        - column.bottomPadding
                workspace: column.workspace
            }
            CodeComposer {
                id: composer
                width: parent.width
                room: column.room - lower.y - y - column.bottomPadding
                workspace: column.workspace
                area: column.area
                compact: column.compactComposer
            }
        }
    }
}
