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
    /// Null unless it is a preview.
    readonly property TabSite site: page.site

    /// The address field is done with the focus.
    signal addressLeft()

    function focusAddress() {
        address.focusAddress();
    }

    function copyPlace() {
        if (Desktop.copy(site ? site.pageFile : page.address))
            workspace.window.notify(site ? "Path copied" : "URL copied");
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
                text: `${toolbar.site ? "Preview · Enter a project path or a full URL" : "Focus address"} (${CommandKeys.address})`
            }
            Lazy {
                id: pages
                anchors.verticalCenter: parent.verticalCenter
                x: 12
                active: toolbar.site !== null
                sourceComponent: PreviewPagesButton {
                    site: toolbar.site
                    onChosen: path => {
                        toolbar.page.loadSite(path);
                        toolbar.addressLeft();
                    }
                }
            }
            AddressField {
                id: address
                anchors.verticalCenter: parent.verticalCenter
                x: pages.active ? pages.x + pages.width + 6 : 12
                width: parent.width - x - 12
                pane: toolbar.workspace.pane
                page: toolbar.page
                onFinished: toolbar.addressLeft()
            }
        }
        Item {
            Layout.fillWidth: true
        }
        ElementPickerButton {
            visible: toolbar.site !== null
            enabled: visible && !toolbar.site.needsBuild && !toolbar.page.isLoading && toolbar.page.address !== ""
                && !toolbar.workspace.project.needsReconnect
            picker: toolbar.workspace.preview.picker
        }
        CapsuleButton {
            id: source
            objectName: "openProjectSource"
            visible: toolbar.site?.showsPage ?? false
            enabled: !toolbar.workspace.project.needsReconnect
            iconName: "sourceCode"
            title: "Open project source"
            onClicked: toolbar.workspace.preview.site.openPageSource(toolbar.tab, true)
        }
        CapsuleButton {
            objectName: "copyAddress"
            visible: !source.visible
            enabled: toolbar.page.address !== ""
            iconName: "copy01"
            title: toolbar.site ? "Copy file path" : "Copy page address"
            onClicked: toolbar.copyPlace()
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
                    project: toolbar.workspace.project
                    onAddressWanted: toolbar.focusAddress()
                    onSourceWanted: toolbar.workspace.preview.site.openPageSource(toolbar.tab, false)
                    onCopyWanted: toolbar.copyPlace()
                }
            }
        }
    }
}
