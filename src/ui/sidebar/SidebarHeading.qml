pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The heading of a part of the sidebar's list. That of the projects has the plus button and the filter menu.
SidebarItem {
    id: row

    property bool leadsProjects: false

    readonly property Component filterMenu: SidebarFilterMenu {
        workspace: row.workspace
    }

    objectName: "heading " + title
    implicitHeight: 23 + Math.ceil(label.implicitHeight) + 7
    mainButton: leadsProjects ? plus as Item : label as Item
    menu: leadsProjects ? filterMenu : null

    PlainText {
        id: label
        x: row.inset + 7
        y: 23
        text: row.title
        font: Look.weighted(Look.controlFont, Font.Medium)
        color: Look.subtle
        activeFocusOnTab: !row.leadsProjects && row.tabPolicy === Qt.TabFocus
        Accessible.role: Accessible.Heading
        Accessible.name: text

        FocusRing {
            anchors.margins: -3
            visible: label.activeFocus
        }
    }
    Glyph {
        id: plus
        objectName: "newProject"
        x: row.width - row.inset - 6 - width
        y: 16 + Math.round((row.height - 16 - height) / 2)
        visible: row.leadsProjects
        title: "New project (" + CommandKeys.newProject + ")"
        iconName: "plusSign"
        focusPolicy: row.tabPolicy
        onClicked: row.workspace.window.creatingProject = true
    }
}
