pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What lies over the content of the window, each for as long as `WindowState` says so. Later ones cover earlier ones.
Item {
    id: layers

    required property Workspace workspace

    readonly property WindowState shown: workspace.window
    readonly property Alerts alerts: shown.alerts

    Notice {
        sentence: layers.shown.notice
        warns: layers.shown.noticeWarns
    }
    Lazy {
        id: newProject

        /// Until it has faded out.
        property bool isOnScreen: false

        active: layers.shown.creatingProject || isOnScreen
        sourceComponent: NewProjectSheet {
            visible: layers.shown.creatingProject
            workspace: layers.workspace
            onOpened: newProject.isOnScreen = true
            onAboutToHide: {
                layers.shown.creatingProject = false;
                layers.workspace.composer.requestFocus();
            }
            onClosed: newProject.isOnScreen = false
        }
    }
    Lazy {
        active: layers.workspace.computer.isConfirming
        sourceComponent: Alert {
            visible: true
            title: "Enable Computer Use for one message?"
            message: "Brindlark can control browser tabs and apps, click, type, and send screenshots and page content to the model without asking again. This includes signed-in accounts. You can turn it off in the composer."
            confirmTitle: "Enable Computer Use"
            grants: true
            onConfirmed: layers.workspace.computer.enableComputerUse()
            onClosed: layers.workspace.computer.closeQuestion()
        }
    }
    Lazy {
        active: layers.workspace.computer.picker.isOpen
        sourceComponent: ComputerPicker {
            visible: true
            picker: layers.workspace.computer.picker
            permissions: layers.workspace.computer.permissions
            onClosed: picker.isOpen = false
        }
    }
    Lazy {
        active: layers.shown.showComputerPermissions
        sourceComponent: ComputerPermissionsView {
            visible: true
            permissions: layers.workspace.computer.permissions
            onClosed: layers.shown.showComputerPermissions = false
        }
    }
    Lazy {
        active: layers.shown.gitOpen
        sourceComponent: GitPanel {
            visible: true
            git: layers.workspace.git.panel
            onClosed: layers.shown.gitOpen = false
        }
    }
    Lazy {
        active: layers.shown.cloning
        sourceComponent: ClonePanel {
            visible: true
            clone: layers.workspace.git.clone
            onClosed: layers.shown.cloning = false
        }
    }
    Lazy {
        active: layers.shown.searchOpen
        sourceComponent: SearchChats {
            visible: true
            search: layers.workspace.transcript.search
            onClosed: layers.shown.searchOpen = false
        }
    }
    Lazy {
        active: layers.workspace.attachments.search.isOpen
        sourceComponent: SourceBrowser {
            visible: true
            search: layers.workspace.attachments.search
        }
    }
    Lazy {
        active: layers.workspace.attachments.review.isOpen
        sourceComponent: SourceDetail {
            visible: true
            review: layers.workspace.attachments.review
        }
    }
    Lazy {
        active: layers.alerts.shown === Alerts.Kind.renameProject
        sourceComponent: RenameAlert {
            title: "Rename project"
            message: Desktop.path(layers.alerts.renamingProject)
            fieldName: "Project name"
            onConfirmed: layers.workspace.projects.list.renameProject(layers.alerts.renamingProject, fieldText)
        }
    }
    Lazy {
        active: layers.alerts.shown === Alerts.Kind.renameChat
        sourceComponent: RenameAlert {
            title: "Rename chat"
            fieldName: "Chat title"
            onConfirmed: layers.workspace.chats.rename(layers.alerts.renameTarget, fieldText)
        }
    }
    Lazy {
        active: layers.alerts.shown === Alerts.Kind.deleteChat
        sourceComponent: Alert {
            visible: true
            title: "Delete chat?"
            message: `“${layers.alerts.targetName}” will be removed from this computer. Project files will stay in place.`
            confirmTitle: "Delete"
            destructive: true
            // A scheduled turn can begin meanwhile, and no chat is deleted while one runs.
            canConfirm: !layers.workspace.turn.isRunning
            onConfirmed: layers.workspace.chats.deleteChat(layers.alerts.deleteTarget)
            onClosed: layers.alerts.close()
        }
    }
    Lazy {
        active: layers.alerts.shown === Alerts.Kind.deleteConversation
        sourceComponent: Alert {
            visible: true
            title: "Delete chat?"
            message: `“${layers.alerts.targetName}” will be removed from this computer.`
            confirmTitle: "Delete"
            destructive: true
            onConfirmed: layers.workspace.sideChats.chatSession.deleteConversation(layers.alerts.deleteTarget)
            onClosed: layers.alerts.close()
        }
    }

    component RenameAlert: Alert {
        visible: true
        fieldText: layers.alerts.targetName
        confirmTitle: "Save"
        canConfirm: fieldText.trim() !== ""
        onClosed: layers.alerts.close()
    }
}
