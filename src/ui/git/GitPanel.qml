pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The project's repository: review, stage and commit, switch branches, and sync with a remote.
Sheet {
    id: panel

    required property GitPanelState git

    title: "Git"
    width: 780
    height: 570
    padding: 20
    dismissible: git.canClose

    ColumnLayout {
        anchors.fill: parent
        spacing: 12

        GitHeader {
            Layout.fillWidth: true
            git: panel.git
            onCloseRequested: panel.close()
        }
        Divider {}
        Lazy {
            Layout.fillWidth: true
            Layout.fillHeight: true
            sourceComponent: panel.git.initialized ? repository : start
        }
        GitStatusLine {
            Layout.fillWidth: true
            git: panel.git
        }
    }

    Component {
        id: repository

        ColumnLayout {
            enabled: panel.git.canAct
            spacing: 12

            GitSyncBar {
                Layout.fillWidth: true
                git: panel.git
            }
            GitFormRow {
                Layout.fillWidth: true
                git: panel.git
                onClosed: commitBar.focusMessage()
            }
            GitReviewView {
                Layout.fillWidth: true
                Layout.fillHeight: true
                review: panel.git.review
                waits: panel.git.isTurnRunning && !panel.git.busy
            }
            GitCommitBar {
                id: commitBar
                Layout.fillWidth: true
                git: panel.git
                takesShortcut: Popups.top === panel
            }
        }
    }
    Component {
        id: start

        GitStartView {
            visible: panel.git.hasSnapshot
            git: panel.git
        }
    }
    Lazy {
        active: panel.git.confirmation !== undefined
        sourceComponent: Alert {
            readonly property var destination: panel.git.confirmation ?? {}
            readonly property string effect: destination.push ? "Publish committed changes to"
                : "Fast-forward the current branch from"

            visible: true
            title: `${confirmTitle} ${destination.branch}?`
            message: `${effect} ${destination.remote}/${destination.branch}\n${destination.url}`
            confirmTitle: destination.push ? "Push" : "Pull"
            onConfirmed: panel.git.sync()
            onClosed: panel.git.dismissConfirmation()
        }
    }
}
