pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The settings. They cover the whole window.
FloatingPanel {
    id: sheet

    required property Workspace workspace

    readonly property WindowState shown: workspace.window
    /// In the order of WindowState.SettingsPage.
    readonly property list<SettingsPage> pages: [
        SettingsPage {
            title: "Profile"
            iconName: "userCircle"
            content: ProfilePage {
                workspace: sheet.workspace
            }
        },
        SettingsPage {
            title: "Usage"
            iconName: "gauge"
            content: UsagePage {
                workspace: sheet.workspace
            }
        },
        SettingsPage {
            title: "General"
            iconName: "settings01"
            content: GeneralPage {
                workspace: sheet.workspace
            }
        },
        SettingsPage {
            title: "Help"
            iconName: "helpCircle"
            content: HelpPage {
                site: sheet.workspace.account.site
            }
        }
    ]
    readonly property SettingsPage page: pages[shown.settingsPage]

    objectName: "accountSheet"
    kind: Popups.Sheet
    width: parent?.width ?? 0
    height: parent?.height ?? 0
    margins: 0
    onPageChanged: area.contentY = 0
    onAboutToShow: workspace.account.allowance.refreshUsage()
    // The composer gets the focus at once, not after the fade.
    onAboutToHide: Popups.leave(sheet)
    enter: Transition {
        Ease {
            property: "opacity"
            from: 0
            to: 1
            duration: Look.fadeTime
        }
    }
    exit: Transition {
        Ease {
            property: "opacity"
            to: 0
            duration: Look.fadeTime
        }
    }
    background: Box {
        color: Look.ink
        Accessible.role: Accessible.Dialog
        Accessible.name: "Settings"
    }

    Box {
        id: side
        width: 240
        height: sheet.height
        color: Look.faded(Look.sheet, 0.65)

        Column {
            x: 8
            y: 45
            width: parent.width - 16
            spacing: 3

            ResponseButton {
                objectName: "backToApp"
                padding: 9
                radius: 9
                font: Look.sidebarFont
                title: "Back to app"
                iconName: "arrowLeft02"
                onClicked: sheet.close()
            }
            PlainText {
                padding: 9
                topPadding: 20 + 9
                text: "Account"
                font: Look.sidebarFont
                color: Look.subtle
            }
            Repeater {
                model: sheet.pages
                delegate: ResponseButton {
                    required property SettingsPage modelData
                    required property int index

                    objectName: "settings " + title
                    width: side.width - 16
                    height: 31
                    horizontalPadding: 9
                    radius: 9
                    centred: false
                    font: Look.sidebarFont
                    title: modelData.title
                    iconName: modelData.iconName
                    fill: modelData === sheet.page ? Look.selected : "transparent"
                    Accessible.role: Accessible.PageTab
                    Accessible.selected: modelData === sheet.page
                    onClicked: sheet.shown.settingsPage = index
                }
            }
        }
    }
    Divider {
        id: divider
        x: side.width
        height: sheet.height
    }
    ScrollArea {
        id: area
        x: divider.x + 1
        width: sheet.width - x
        height: sheet.height
        contentHeight: column.height + 2 * column.y

        Column {
            id: column
            x: Math.round((area.width - width) / 2)
            y: 90
            width: Math.min(710, area.width - 2 * 32)
            spacing: 18

            SettingsText {
                objectName: "settingsTitle"
                text: sheet.page.title
                font: Look.greetingFont
                Accessible.role: Accessible.Heading
            }
            Divider {
                width: parent.width
            }
            Lazy {
                width: parent.width
                sourceComponent: sheet.page.content
            }
        }
    }
    TitleLine {
        width: sheet.width
    }
    // The window's own lies beneath the sheet, and would not tell that a link could not be opened.
    Notice {
        objectName: "settingsNotice"
        sentence: sheet.shown.notice
        warns: sheet.shown.noticeWarns
    }

    component SettingsPage: QtObject {
        required property string title
        required property string iconName
        required property Component content
    }
}
