pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The limits of the account, fetched anew each time it opens.
FooterPopup {
    id: popup

    required property Allowance allowance
    required property real sidebarWidth

    objectName: "usagePopup"
    menu: WindowState.FooterMenu.usage
    title: "Account usage"
    x: Math.max(sidebarWidth - width - 8, 8)
    width: 260
    spacing: 7
    padding: 12
    onAboutToShow: allowance.refreshUsage()

    PlainText {
        padding: 5
        text: popup.title
        color: Look.subtle
    }
    Repeater {
        model: popup.allowance.windows
        delegate: Column {
            id: window

            required property var modelData

            Layout.preferredWidth: popup.availableWidth
            spacing: 7

            Divider {
                width: parent.width
            }
            Repeater {
                model: window.modelData
                delegate: Metric {
                    width: window.width
                }
            }
        }
    }
    Divider {}
    ResponseButton {
        objectName: "manageUsage"
        Layout.fillWidth: true
        implicitHeight: 28
        horizontalPadding: 5
        radius: 10
        centred: false
        title: "Manage usage"
        Keys.forwardTo: [popup.contentItem]
        onClicked: popup.shown.settings(WindowState.SettingsPage.usage)
    }

    component Metric: Item {
        id: metric

        required property var modelData

        objectName: Accessible.name
        height: 24
        Accessible.role: Accessible.StaticText
        Accessible.name: `${modelData.label}: ${modelData.value}`

        PlainText {
            x: 5
            anchors.verticalCenter: parent.verticalCenter
            text: metric.modelData.label
        }
        TabularText {
            anchors.right: parent.right
            anchors.rightMargin: 5
            anchors.verticalCenter: parent.verticalCenter
            text: metric.modelData.value
        }
    }
}
