import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Asks which window of another program the agent may read for one message.
Sheet {
    id: sheet

    required property WindowPicker picker
    required property ComputerPermissions permissions

    readonly property bool isInFront: contentItem.Window.active
    readonly property bool isBlocked: permissions.isKnown && !permissions.accessibility

    objectName: "computerPicker"
    title: "Share an app window"
    width: 460
    padding: 22
    onIsInFrontChanged: if (isInFront) picker.refreshAccess()

    contentItem: ColumnLayout {
        spacing: 16

        SheetTitle {
            text: sheet.title
        }
        SheetText {
            text: "For your next message, Brindlark can send accessible labels and text from this window to the model. Choose a window without private information, including other tabs you may switch to. Each click and text replacement needs your confirmation."
        }
        Picker {
            objectName: "chooseApp"
            Layout.fillWidth: true
            visible: !sheet.isBlocked
            title: "App"
            titles: sheet.picker.appNames
            currentIndex: -1
            shownTitle: sheet.picker.targetName || "Choose an open app…"
            emptyNote: "Open an app to share first"
            // On Wayland apps show up only some time after accessibility is turned on.
            onPressed: sheet.picker.refreshApps()
            onChosen: index => sheet.picker.choose(index)
        }
        SheetText {
            visible: sheet.isBlocked
            text: "Brindlark reads other apps through the desktop’s accessibility service, which is turned off."
        }
        Row {
            visible: sheet.isBlocked
            spacing: Look.gap

            PushButton {
                objectName: "turnOnAccessibility"
                title: "Turn on accessibility"
                onClicked: sheet.permissions.turnOnAccessibility()
            }
            PushButton {
                objectName: "checkAgain"
                title: "Check again"
                onClicked: sheet.picker.checkAgain()
            }
        }
        SheetText {
            objectName: "pickerIssue"
            visible: text !== ""
            text: sheet.picker.issue
            color: Look.red
        }
        Row {
            Layout.alignment: Qt.AlignRight
            spacing: Look.gap

            PushButton {
                title: "Cancel"
                onClicked: sheet.close()
            }
            PushButton {
                objectName: "shareWindow"
                enabled: sheet.picker.canShare
                title: "Share for one message"
                prominent: true
                onClicked: sheet.picker.share()
            }
        }
    }
}
