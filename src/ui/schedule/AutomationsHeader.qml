pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The title of the automations page with its filter, its search and its add button: in one row, or compact in two.
Item {
    id: header

    required property AutomationList list
    required property bool compact

    readonly property var filters: ["All tasks", "Active", "Paused"]

    signal addRequested()

    implicitHeight: controls.y + controls.height

    PlainText {
        anchors.verticalCenter: add.verticalCenter
        text: "Automations"
        font.pixelSize: 23
        font.weight: Font.DemiBold
        Accessible.role: Accessible.Heading
        Accessible.name: text
    }
    Item {
        id: controls
        x: header.compact ? 0 : add.x - 12 - width
        y: header.compact ? add.height + 12 : 0
        width: header.compact ? header.width : 278
        height: 32

        Glyph {
            id: filter
            objectName: "filterTasks"
            y: 2
            height: 28
            iconName: "filterHorizontal"
            title: "Filter tasks"
            tip: header.filters[header.list.filter]
            color: header.list.filter === AutomationList.Filter.all ? Look.subtle : Look.accent
            onClicked: filterMenu.open()

            PopupMenu {
                id: filterMenu

                MenuNote {
                    title: "Show"
                }
                Repeater {
                    model: header.filters

                    MenuRow {
                        required property int index
                        required property string modelData

                        objectName: "show " + title
                        title: modelData
                        ticked: header.list.filter === index
                        onTriggered: header.list.filter = index
                    }
                }
            }
        }
        Box {
            x: filter.width + 12
            width: parent.width - x
            height: parent.height
            radius: height / 2
            color: "transparent"
            border.color: search.activeFocus ? Look.accent : Look.faded(Look.foreground, 0.19)

            Icon {
                x: 12
                anchors.verticalCenter: parent.verticalCenter
                name: "search01"
                color: Look.subtle
            }
            LineField {
                id: search
                objectName: "searchTasks"
                anchors.fill: parent
                plain: true
                leftPadding: 12 + 14 + Look.gap
                rightPadding: clear.visible ? width - clear.x + Look.gap : 12
                placeholderText: "Search"
                text: header.list.search
                onTextChanged: header.list.search = text
            }
            Glyph {
                id: clear
                objectName: "clearSearch"
                x: parent.width - width - 12
                y: 3
                visible: search.length > 0
                iconName: "cancelCircle"
                title: "Clear search"
                onClicked: header.list.search = ""
            }
        }
    }
    PillButton {
        id: add
        objectName: "addAutomation"
        anchors.right: parent.right
        height: 32
        horizontalPadding: 16
        prominent: true
        iconName: "plusSign"
        title: "Add"
        tip: "Add automation"
        Accessible.name: tip
        onClicked: header.addRequested()
    }
}
