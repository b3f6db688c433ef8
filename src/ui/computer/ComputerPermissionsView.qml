pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Tells what the desktop allows of computer use.
Sheet {
    id: sheet

    required property ComputerPermissions permissions

    readonly property bool isInFront: contentItem.Window.active

    objectName: "computerPermissions"
    title: "Computer Use Permissions"
    width: 480
    padding: 22
    onIsInFrontChanged: if (isInFront) permissions.refresh()

    contentItem: ColumnLayout {
        spacing: 14
        focus: true
        Keys.onReturnPressed: sheet.close()
        Keys.onEnterPressed: sheet.close()

        SheetTitle {
            text: sheet.title
        }
        SheetText {
            objectName: "blockedReason"
            visible: text !== ""
            text: sheet.permissions.reason
        }
        SheetText {
            text: sheet.permissions.identity
        }
        SelectableText {
            Layout.fillWidth: true
            text: Desktop.path(sheet.permissions.programFile)
            color: Look.subtle
        }
        SheetText {
            visible: sheet.permissions.hasOtherCopy
            text: "Multiple copies are running. Save your work and quit the other copies before checking again."
            color: Look.orange
        }
        Divider {
            Layout.fillWidth: true
        }
        // By number, so that an answer of the desktop does not take the row away from under the pointer.
        Repeater {
            model: sheet.permissions.rows.length

            RowLayout {
                id: row

                required property int index

                readonly property var grant: sheet.permissions.rows[index]

                Layout.minimumHeight: 28
                spacing: Look.gap

                SheetText {
                    text: row.grant.title
                    font: Look.weighted(Look.controlFont, row.grant.isBlamed ? Font.Bold : Font.Normal)
                    lineHeight: 1
                }
                IconLabel {
                    visible: sheet.permissions.isKnown
                    title: row.grant.isAllowed ? "Allowed" : "Blocked"
                    iconName: row.grant.isAllowed ? "checkmarkCircle02" : ""
                    color: row.grant.isAllowed ? Look.added : Look.orange
                    Accessible.role: Accessible.StaticText
                    Accessible.name: title
                }
                PushButton {
                    visible: sheet.permissions.isKnown && row.grant.canTurnOn
                    title: "Settings…"
                    onClicked: sheet.permissions.turnOnAccessibility()
                }
            }
        }
        RowLayout {
            spacing: Look.gap

            PushButton {
                title: "Show in file manager"
                onClicked: Desktop.reveal(sheet.permissions.programFile)
            }
            Item {
                Layout.fillWidth: true
            }
            PushButton {
                title: "Check again"
                onClicked: sheet.permissions.refresh()
            }
            PushButton {
                title: "Done"
                prominent: true
                onClicked: sheet.close()
            }
        }
    }
}
