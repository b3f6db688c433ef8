import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// How the sidebar lists chats, and where the project lies.
ColumnLayout {
    id: page

    required property Workspace workspace

    readonly property Preferences preferences: workspace.preferences
    readonly property CurrentProject project: workspace.project

    spacing: 18

    Toggle {
        objectName: "currentProjectOnly"
        Layout.fillWidth: true
        font: Look.sidebarFont
        title: "Show only the current project"
        checked: page.preferences.currentProjectOnly
        onToggled: page.preferences.currentProjectOnly = checked
    }
    Toggle {
        objectName: "alphabeticalChats"
        Layout.fillWidth: true
        font: Look.sidebarFont
        title: "Sort chats by name"
        checked: page.preferences.alphabeticalChats
        onToggled: page.preferences.alphabeticalChats = checked
    }
    Divider {}
    ColumnLayout {
        visible: page.project.hasFolder
        spacing: page.spacing

        SettingsText {
            text: "Project folder"
            font: Look.headlineFont
        }
        SelectableText {
            Layout.fillWidth: true
            text: Desktop.path(page.project.folder)
            font: Look.sidebarFont
            color: Look.subtle
        }
        SettingsButton {
            objectName: "showCurrentProject"
            enabled: !page.project.needsReconnect
            title: "Show current project in file manager"
            color: Look.actionText
            onClicked: Desktop.openFolder(page.project.folder)
        }
    }
}
