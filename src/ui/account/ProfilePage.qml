import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Signs in and out.
Item {
    id: page

    required property Workspace workspace

    readonly property UserAccount account: workspace.account
    readonly property SignIn signIn: account.signIn

    implicitHeight: column.implicitHeight

    ColumnLayout {
        id: column
        width: page.width
        spacing: 18

        RowLayout {
            visible: page.account.isSignedIn

            IconLabel {
                readonly property bool isGoogle: page.account.provider === UserAccount.Provider.google

                objectName: "signedInWith"
                Layout.fillWidth: true
                title: isGoogle ? "Signed in with Google" : "Signed in with Apple"
                iconName: isGoogle ? "userCircle" : "apple"
                font: Look.sidebarFont
                Accessible.role: Accessible.StaticText
                Accessible.name: title
            }
            SettingsButton {
                objectName: "signOut"
                enabled: page.signIn.isPossible
                title: "Sign out"
                onClicked: {
                    SecondPresses.noteChange();
                    page.account.signOut();
                }
            }
        }
        ColumnLayout {
            visible: !page.account.isSignedIn
            enabled: page.signIn.isPossible
            spacing: 10

            SignInButton {
                objectName: "signInWithApple"
                title: "Sign in with Apple"
                iconName: "apple"
                color: "white"
                onClicked: page.signIn.startAppleLogin()

                background: Box {
                    radius: 10
                    color: "black"
                    opacity: enabled ? 1 : Look.disabledOpacity
                }
            }
            SignInButton {
                objectName: "signInWithGoogle"
                opacity: enabled ? 1 : Look.disabledOpacity
                title: "Sign in with Google"
                onClicked: page.signIn.startGoogleLogin()

                Box {
                    anchors.fill: parent
                    radius: 10
                    color: "transparent"
                    border.color: Look.hairline
                }
            }
        }
        SettingsText {
            objectName: "runNotice"
            visible: page.workspace.turn.isRunning
            text: "Finish or stop the current run to switch accounts."
            color: Look.subtle
        }
        Row {
            visible: page.signIn.authenticating
            spacing: 16

            SettingsText {
                text: "Signing in…"
            }
            SettingsButton {
                objectName: "cancelSignIn"
                visible: page.signIn.isWithGoogle
                title: "Cancel"
                color: Look.accent
                onClicked: page.signIn.cancelGoogleLogin()
            }
        }
        SettingsText {
            objectName: "signInError"
            visible: text !== ""
            text: page.workspace.window.error
            color: Look.orange
            Accessible.role: Accessible.AlertMessage
        }
    }

    component SignInButton: ResponseButton {
        Layout.fillWidth: true
        implicitHeight: 40
        radius: 10
        font: Look.weighted(Look.messageFont, Font.Medium)
    }
}
