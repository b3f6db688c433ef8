import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The foot of the sidebar: who is signed in, and how much is left. Each opens its popup.
RowLayout {
    id: footer

    required property Workspace workspace

    readonly property WindowState shown: workspace.window
    readonly property Allowance allowance: workspace.account.allowance

    spacing: 4

    ResponseButton {
        id: account
        objectName: "accountButton"
        Layout.fillWidth: true
        implicitHeight: 34
        horizontalPadding: 8
        radius: 10
        title: footer.workspace.account.accountLabel
        tip: "Profile and settings"
        fill: footer.shown.footerMenu === WindowState.FooterMenu.profile ? Look.hover : "transparent"
        Accessible.role: Accessible.ButtonMenu
        onClicked: footer.shown.toggleFooterMenu(WindowState.FooterMenu.profile)

        contentItem: AvatarLabel {
            title: account.title
            font: Look.sidebarFont
            color: Look.subtle
        }
    }
    UpdateButton {
        updates: footer.workspace.updates
    }
    ResponseButton {
        objectName: "usageRing"
        implicitWidth: 36
        implicitHeight: 36
        padding: 6
        radius: 18
        tip: "Usage"
        fill: footer.shown.footerMenu === WindowState.FooterMenu.usage ? Look.hover : "transparent"
        Accessible.description: footer.allowance.percentLeft
        onClicked: footer.shown.toggleFooterMenu(WindowState.FooterMenu.usage)

        contentItem: Arc {
            readonly property bool isSpent: footer.allowance.hasBalance && footer.allowance.shareLeft === 0

            thickness: 2
            color: isSpent ? Look.faded(Look.red, 0.45) : Look.faded(Look.subtle, 0.33)

            Arc {
                anchors.fill: parent
                visible: share > 0
                thickness: 2
                share: footer.allowance.shareLeft
                color: Look.meterColors[footer.allowance.level]
            }
        }
    }
}
