pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Above a page: its history, its address, and what can be done with it.
Item {
    id: toolbar

    required property Workspace workspace
    required property WebTab tab

    readonly property TabPage page: tab.page

    /// The address field is done with the focus.
    signal addressLeft()

    function focusAddress() {
        address.focusAddress();
    }

    height: 48

    RowLayout {
        anchors.fill: parent
        anchors.leftMargin: 8
        anchors.rightMargin: 8
        spacing: 6

        BrowserCapsule {
            implicitWidth: history.width

            Row {
                id: history
                anchors.verticalCenter: parent.verticalCenter
                leftPadding: 5
                rightPadding: 5
                spacing: 2

                PageHistoryButton {
                    pane: toolbar.workspace.pane
                    tab: toolbar.tab
                    back: true
                }
                PageHistoryButton {
                    pane: toolbar.workspace.pane
                    tab: toolbar.tab
                    back: false
                }
                Item {
                    width: 7
                    height: 26

                    Divider {
                        anchors.centerIn: parent
                        height: 16
                    }
                }
                Glyph {
                    objectName: "stopOrReload"
                    iconName: toolbar.page.isLoading ? "cancel01" : "reload"
                    title: "Stop or reload"
                    onClicked: toolbar.page.isLoading ? toolbar.page.stop() : toolbar.page.reloadPage()
                }
            }
        }
        CapsuleButton {
            id: ask
            objectName: "askBrindlark"
            implicitWidth: implicitContentWidth + 2 * 11
            enabled: toolbar.page.address !== ""
            title: "Ask Brindlark"
            tip: "Attach selected text or page text for review before sending"
            onClicked: toolbar.workspace.browser.reading.attachText(toolbar.tab)

            contentItem: IconLabel {
                // The address needs the room more.
                title: toolbar.width < 520 ? "" : ask.title
                iconName: "mousePointerClick"
                font: ask.font
                centred: true
                opacity: enabled ? 1 : 0.35
            }
        }
        BrowserCapsule {
            Layout.fillWidth: true
            Layout.minimumWidth: 100
            Layout.preferredWidth: 452
            Layout.maximumWidth: 452

            Tip {
                text: `Focus address (${CommandKeys.address})`
            }
            AddressField {
                id: address
                anchors.verticalCenter: parent.verticalCenter
                x: 12
                width: parent.width - x - 12
                page: toolbar.page
                onFinished: toolbar.addressLeft()
            }
        }
        Item {
            Layout.fillWidth: true
        }
        CapsuleButton {
            objectName: "copyAddress"
            enabled: toolbar.page.address !== ""
            iconName: "copy01"
            title: "Copy page address"
            onClicked: if (Desktop.copy(toolbar.page.address)) toolbar.workspace.window.notify("URL copied")
        }
        CapsuleButton {
            id: more
            objectName: "pageActions"
            iconName: "moreHorizontal"
            title: "Page actions"
            tip: ""
            onClicked: actions.openBelow(more)

            MenuArea {
                id: actions

                PageActions {
                    alignment: Qt.AlignRight
                    page: toolbar.page
                    onAddressWanted: toolbar.focusAddress()
                }
            }
        }
    }
}
