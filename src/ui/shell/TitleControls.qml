pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// The buttons of the title line over the sidebar. The menu and the sidebar's toggle stay when the sidebar is hidden.
Item {
    id: controls

    required property Commands commands
    readonly property bool hasSidebar: commands.shown.sidebar

    Glyph {
        id: menuButton
        objectName: "windowMenu"
        x: 66
        anchors.verticalCenter: parent.verticalCenter
        width: 22
        iconName: "menu01"
        title: "Menu"
        onClicked: menu.openBelow(menuButton)

        MenuArea {
            id: menu

            CommandMenu {
                commands: controls.commands
            }
        }
    }
    Glyph {
        objectName: "sidebarToggle"
        x: 89
        anchors.verticalCenter: parent.verticalCenter
        width: 26
        enabled: controls.commands.toggleSidebar.enabled
        iconName: "sidebarLeft"
        size: 15
        title: controls.hasSidebar ? "Hide sidebar" : "Show sidebar"
        onClicked: controls.commands.toggleSidebar.triggered()
    }
    Row {
        id: history

        anchors.right: parent.right
        anchors.rightMargin: 11
        anchors.verticalCenter: parent.verticalCenter
        spacing: 12
        visible: opacity > 0 && controls.commands.inCode
        opacity: controls.hasSidebar ? 1 : 0

        // They appear once the sidebar has slid in beneath them, and are gone before it has left.
        Behavior on opacity {
            id: fading
            enabled: controls.commands.isReady

            SequentialAnimation {
                PauseAnimation {
                    duration: Look.time(fading.targetValue > 0 ? 140 : 0)
                }
                Ease {
                    duration: Look.time(fading.targetValue > 0 ? 90 : 50)
                    easing.type: fading.targetValue > 0 ? Easing.OutCubic : Easing.InCubic
                }
            }
        }

        HistoryButton {
            objectName: "back"
            command: controls.commands.back
            iconName: "arrowLeft01"
        }
        HistoryButton {
            objectName: "forward"
            command: controls.commands.forward
            iconName: "arrowRight01"
        }
    }

    component HistoryButton: Glyph {
        required property Command command

        title: command.title
        size: 13
        enabled: command.enabled
        opacity: enabled ? 1 : 0.3
        onClicked: command.triggered()
    }
}
