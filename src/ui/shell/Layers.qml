pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What lies over the content of the window, each for as long as `WindowState` says so. Later ones cover earlier ones.
Item {
    id: layers

    required property Workspace workspace
    required property real sidebarWidth

    readonly property WindowState shown: workspace.window
    readonly property Alerts alerts: shown.alerts

    /// A sheet has closed, after which the user goes on writing.
    signal composerWanted()

    Notice {
        sentence: layers.shown.notice
        warns: layers.shown.noticeWarns
    }
    // A screen reader says the name of a notification that appears.
    Item {
        id: speech
        objectName: "speech"
        // Without a size it would count as large as the window.
        width: 1
        height: 1
        visible: false
        Accessible.role: Accessible.Notification

        Connections {
            target: layers.shown

            function onSaid(sentence: string) {
                speech.visible = false;
                speech.Accessible.name = sentence;
                speech.visible = sentence !== "";
            }
        }
    }
    FadingLayer {
        isOpen: layers.shown.creatingProject
        sourceComponent: NewProjectSheet {
            visible: layers.shown.creatingProject
            workspace: layers.workspace
            onAboutToHide: {
                layers.shown.creatingProject = false;
                layers.composerWanted();
            }
        }
    }
    // It leaves the footer free.
    MouseArea {
        objectName: "footerBackdrop"
        anchors.fill: parent
        anchors.bottomMargin: 46
        visible: layers.shown.footerMenu !== WindowState.FooterMenu.none
        acceptedButtons: Qt.AllButtons
        hoverEnabled: true
        cursorShape: Qt.ArrowCursor
        onPressed: layers.shown.closeFooterMenu()
    }
    FadingLayer {
        isOpen: layers.shown.footerMenu === WindowState.FooterMenu.profile
        sourceComponent: ProfilePopup {
            shown: layers.shown
            account: layers.workspace.account
        }
    }
    FadingLayer {
        isOpen: layers.shown.footerMenu === WindowState.FooterMenu.usage
        sourceComponent: UsagePopup {
            shown: layers.shown
            allowance: layers.workspace.account.allowance
            sidebarWidth: layers.sidebarWidth
        }
    }
    FadingLayer {
        isOpen: layers.shown.showAccount
        sourceComponent: AccountSheet {
            visible: layers.shown.showAccount
            workspace: layers.workspace
            onAboutToHide: {
                layers.shown.showAccount = false;
                layers.composerWanted();
            }
        }
    }
    Lazy {
        active: layers.workspace.account.signIn.apple !== null
        sourceComponent: AppleSheet {
            visible: true
            login: layers.workspace.account.signIn.apple
            onClosed: layers.workspace.account.signIn.endAppleLogin()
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

    /// Keeps its popup until that has faded out.
    component FadingLayer: Lazy {
        id: layer

        required property bool isOpen
        property bool isOnScreen: false

        anchors.fill: parent
        active: isOpen || isOnScreen
        onLoaded: isOnScreen = true

        Connections {
            target: layer.item
            function onVisibleChanged() {
                layer.isOnScreen = (layer.item as FloatingPanel).visible;
            }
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
