import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Apple's sign-in page, and below it the host that it comes from.
Sheet {
    id: sheet

    /// Null for a moment before the sheet goes.
    required property AppleLogin login

    title: "Sign in with Apple"
    width: 560
    height: Math.min((parent?.Window.height ?? 0) - 48, 750)
    // The page has square corners, and must keep clear of ours.
    topPadding: 12
    horizontalPadding: 1
    contentItem: ColumnLayout {
        spacing: 0

        PageView {
            objectName: "applePage"
            Layout.fillWidth: true
            Layout.fillHeight: true
            focus: true
            page: sheet.login?.page ?? null
            // The page would keep Escape. This comes just before the key, which then goes to the sheet.
            Keys.onShortcutOverride: event => {
                if (event.key === Qt.Key_Escape)
                    cancel.forceActiveFocus();
            }
        }
        Divider {}
        RowLayout {
            Layout.fillHeight: false
            Layout.preferredHeight: 43
            Layout.leftMargin: 13
            Layout.rightMargin: 13

            IconLabel {
                Layout.fillWidth: true
                title: sheet.login?.host ?? ""
                iconName: "lock"
                color: Look.subtle
                Accessible.role: Accessible.StaticText
                Accessible.name: title
            }
            SettingsButton {
                id: cancel
                objectName: "cancelApple"
                font: Look.controlFont
                title: "Cancel"
                onClicked: sheet.close()
            }
        }
    }
}
