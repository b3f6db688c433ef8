import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// What is left of the allowance, and what has been used since the program was started.
ColumnLayout {
    id: page

    required property Workspace workspace

    spacing: 18

    UsageMeter {
        allowance: page.workspace.account.allowance
    }
    SettingsText {
        text: "All efforts share one allowance across chat and coding. Usage depends on fresh input, cached input and output, including reasoning."
        color: Look.subtle
    }
    Divider {}
    LocalTokenSummary {
        objectName: "tokenSummary"
        Layout.fillWidth: true
        visible: !isEmpty
        tokens: page.workspace.account.tokenUse
    }
    LabelledRow {
        objectName: "adStatus"
        label: "Sponsored ads"
        value: page.workspace.sponsors.state.adStatus
    }
    SettingsButton {
        objectName: "signInOrCreate"
        visible: !page.workspace.account.isSignedIn
        enabled: !page.workspace.turn.isRunning
        title: "Sign in or create account"
        color: Look.actionText
        onClicked: page.workspace.window.settingsPage = WindowState.SettingsPage.profile
    }
}
