pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The ways into the settings sheet, and into or out of an account.
FooterPopup {
    id: popup

    required property UserAccount account

    objectName: "profilePopup"
    menu: WindowState.FooterMenu.profile
    title: "Profile and settings"
    x: 8
    width: 225
    spacing: 1

    AvatarLabel {
        Layout.fillWidth: true
        Layout.margins: 6
        spacing: 6
        title: popup.account.accountLabel
    }
    Divider {
        Layout.margins: 5
    }
    PopupRow {
        title: "Profile"
        iconName: "userCircle"
        onClicked: popup.shown.settings(WindowState.SettingsPage.profile)
    }
    PopupRow {
        title: "Usage"
        iconName: "gauge"
        onClicked: popup.shown.settings(WindowState.SettingsPage.usage)
    }
    PopupRow {
        title: "Settings"
        iconName: "settings01"
        hint: CommandKeys.settings
        onClicked: popup.shown.settings(WindowState.SettingsPage.general)
    }
    Divider {
        Layout.margins: 5
    }
    PopupRow {
        title: "Help"
        iconName: "helpCircle"
        disclosure: true
        onClicked: popup.shown.settings(WindowState.SettingsPage.help)
    }
    PopupRow {
        visible: popup.account.isSignedIn
        enabled: popup.account.signIn.isPossible
        title: "Sign out"
        iconName: "logout03"
        onClicked: {
            popup.shown.closeFooterMenu();
            popup.account.signOut();
        }
    }
    PopupRow {
        visible: !popup.account.isSignedIn
        enabled: popup.account.signIn.isPossible
        title: "Sign in with Google"
        iconName: "userAdd01"
        onClicked: popup.shown.settings(WindowState.SettingsPage.profile)
    }
    PopupRow {
        visible: !popup.account.isSignedIn
        enabled: popup.account.signIn.isPossible
        title: "Sign in with Apple"
        iconName: "apple"
        onClicked: popup.account.signIn.startAppleLogin()
    }

    component PopupRow: ResponseButton {
        id: row

        property string hint
        property bool disclosure: false

        objectName: "popup " + title
        Layout.fillWidth: true
        implicitHeight: 28
        horizontalPadding: 6
        radius: 10
        opacity: enabled ? 1 : Look.disabledOpacity
        Keys.forwardTo: [popup.contentItem]
        contentItem: RowLayout {
            IconLabel {
                Layout.fillWidth: true
                title: row.title
                iconName: row.iconName
                iconWidth: 16
                spacing: 7
            }
            IconLabel {
                title: row.hint
                iconName: row.disclosure ? "arrowRight01" : ""
                iconSize: 11
                color: Look.subtle
            }
        }
    }
}
