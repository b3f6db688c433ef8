pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// Every shared control in every state. Tab shows the focus rings.
Window {
    id: gallery

    readonly property string markup: '<b>x</b> & <img src="http://127.0.0.1:9/y">'
    readonly property string path: "/home/ada/projects/owls/src/components/gallery/very/deep/NightPictures.tsx"

    component Shelf: Row {
        property alias title: heading.text

        spacing: 12

        PlainText {
            id: heading
            width: 110
            height: 28
            color: Look.subtle
            verticalAlignment: Text.AlignVCenter
        }
    }

    component SampleMenu: PopupMenu {
        MenuNote { title: "Today at 9:41" }
        MenuRow { title: "Rename…"; iconName: "edit02"; shortcut: "Ctrl+R" }
        MenuRow { title: "Ticked"; iconName: "pin"; ticked: true }
        MenuRow { title: "Disabled"; iconName: "lock"; enabled: false }
        MenuRow { title: "Hidden"; visible: false }
        SubMenu {
            title: "Many more"
            iconName: "folder01"

            Repeater {
                model: 60

                MenuRow {
                    required property int index

                    title: index === 0 ? gallery.markup : `Row ${index}`
                }
            }
        }
        MenuDivider {}
        MenuRow { title: "Delete…"; iconName: "delete02"; destructive: true; onTriggered: deleting.open() }
    }

    width: 1000
    height: 760
    visible: true
    title: "Brindlark controls"
    color: Look.ink

    Column {
        x: 24
        y: 24
        spacing: 18

        Shelf {
            title: "Standard"

            ResponseButton { title: "Plain"; padding: 6; tip: gallery.markup }
            ResponseButton { title: "With icon"; iconName: "gitBranch"; padding: 6 }
            ResponseButton { title: "Pressed"; padding: 6; down: true }
            ResponseButton { title: "Disabled"; padding: 6; enabled: false }
            Glyph { title: "Copy"; iconName: "copy01" }
            PillButton { title: "Preview"; iconName: "globe02" }
            PillButton { title: "Allow once"; prominent: true }
            IconLabel { title: "Icon label"; iconName: "checkmarkCircle02"; height: 28 }
        }
        Shelf {
            title: "Push"

            PushButton { title: "Cancel" }
            PushButton { title: "Pressed"; down: true }
            PushButton { title: "Save"; prominent: true }
            PushButton { title: "Delete"; destructive: true }
            PushButton { title: "Disabled"; prominent: true; enabled: false }
            PushButton { title: "Icon"; iconName: "folderAdd" }
            Picker {
                title: "Repeat"
                titles: ["Every day", "Weekdays", "Every week"]
                onChosen: index => currentIndex = index
            }
        }
        Shelf {
            title: "Choices"

            Segments { title: "Review"; titles: ["Changes", "History"]; onChosen: index => currentIndex = index }
            Segments { title: "Disabled"; titles: ["One", "Two", "Three"]; currentIndex: 1; enabled: false }
            Toggle { title: "On"; height: 28; checked: true }
            Toggle { title: "Off"; height: 28 }
            Toggle { title: "Disabled"; height: 28; checked: true; enabled: false }
        }
        Shelf {
            title: "Fields"

            LineField { placeholderText: "Project name" }
            LineField { placeholderText: "Filled"; text: gallery.markup }
            LineField { placeholderText: "Disabled"; enabled: false }
            LineField { placeholderText: "Plain"; plain: true; height: 28 }
        }
        Shelf {
            title: "Areas"

            TextBox { placeholderText: "Instructions"; width: 240; height: 72 }
            ScrollArea {
                width: 240
                height: 72

                TextBox.flickable: TextBox { placeholderText: "Long"; text: "A line that scrolls.\n".repeat(12) }
            }
            RowList {
                width: 240
                height: 72
                model: 500
                delegate: PlainText {
                    required property int index

                    text: `Row ${index}`
                }
            }
        }
        Shelf {
            title: "Labels"

            SelectableText { width: 180; text: gallery.markup }
            CutLabel { width: 180; text: gallery.path }
            CutLabel { width: 180; text: gallery.path; maximumLineCount: 2 }
            FadingTitle { width: 180; name: "A title that is too long for its row in the sidebar" }
            TabularText { text: "+11 -80" }
        }
        Shelf {
            title: "Floating"

            PushButton {
                title: "Menu"
                onClicked: menu.open()

                SampleMenu { id: menu }
            }
            PushButton {
                title: "Context menu"
                onClicked: area.openBelow(this)

                MenuArea {
                    id: area

                    SampleMenu {}
                }
            }
            PushButton {
                title: "Popover"
                onClicked: popover.open()

                Popover {
                    id: popover
                    above: true
                    padding: Look.padding

                    Toggle { title: "Inside a popover" }
                }
            }
            PushButton { title: "Sheet"; onClicked: sheet.open() }
            PushButton { title: "Alert with a field"; onClicked: renaming.open() }
            PushButton { title: "Alert that destroys"; onClicked: deleting.open() }
        }
        Shelf {
            title: "Progress"

            Spinner { y: 7 }
            WorkingText { y: 6; title: "Running a command" }
            Meter { y: 12; title: "Used"; value: 0.6 }
            Meter { y: 12; title: "Nearly nothing"; value: 0.01; color: Look.orange }
            Divider { y: 14; width: 80 }
            Disclosure {
                width: 160
                title: "Review 3 files"

                PlainText { text: "index.html\nowls.css\nowls.js" }
            }
        }
        Shelf {
            title: "Layout"

            Rectangle {
                id: column

                property real widthAtPress: 260

                width: 260
                height: 100
                color: Look.sidebar

                FirstThatFits {
                    width: parent.width

                    IconLabel { title: "The first that fits: drag the handle"; iconName: "flash" }
                    IconLabel { title: "A shorter one"; iconName: "flash" }
                }
            }
            SplitHandle {
                height: 100
                title: "Column width"
                tip: "Drag, or double-click to reset"
                onResized: distance => column.width = Math.max(column.widthAtPress + distance, 40)
                onFinished: column.widthAtPress = column.width
                onReset: column.width = 260
            }
            EmptyState { height: 100; iconName: "search01"; title: "Nothing found" }
            PopupSurface { width: 160; height: 100 }
        }
    }

    Sheet {
        id: sheet
        title: "Sample"
        width: 420
        height: 240

        EmptyState { anchors.fill: parent; iconName: "informationCircle"; title: "Escape closes a sheet" }
    }
    Alert {
        id: renaming
        title: "Rename project"
        message: gallery.path
        fieldName: "Project name"
        fieldText: "Owls"
        confirmTitle: "Save"
        canConfirm: fieldText.trim() !== ""
    }
    Alert {
        id: deleting
        title: "Delete chat?"
        message: gallery.markup
        confirmTitle: "Delete"
        destructive: true
    }
}
