pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// How often and when the task in the editor runs.
Box {
    id: timing

    required property ScheduleEditorState editor

    implicitHeight: 2 * 46 + 1
    radius: 14
    color: "transparent"
    border.color: Look.hairline

    // A row of the card: `title` at the left, and at the right the button with the value.
    component Setting: BaseButton {
        id: setting

        property string value

        x: parent.width - 15 - width
        height: 39
        rightPadding: 17
        Accessible.description: value

        contentItem: IconLabel {
            title: setting.value
            color: setting.hovered ? Look.foreground : Look.subtle
        }

        PlainText {
            x: 15 - setting.x
            y: Math.round((parent.height - height) / 2)
            text: setting.title
        }
        Icon {
            x: parent.width - width
            y: 15
            name: "arrowDown01"
            size: 10
            color: Look.subtle
        }
    }

    Setting {
        objectName: "repeat"
        y: 4
        title: "Repeat"
        value: timing.editor.frequencies[timing.editor.frequency]
        onClicked: frequencies.open()

        PopupMenu {
            id: frequencies
            alignment: Qt.AlignRight
            distance: 0

            MenuNote {
                title: "Repeat"
            }
            Repeater {
                model: timing.editor.frequencies

                MenuRow {
                    required property int index
                    required property string modelData

                    objectName: "repeat " + title
                    title: modelData
                    ticked: timing.editor.frequency === index
                    onTriggered: timing.editor.frequency = index
                }
            }
        }
    }
    Divider {
        x: 15
        y: 46
        width: parent.width - 30
    }
    Setting {
        objectName: "time"
        y: 51
        title: "Time"
        value: timing.editor.timeLabel
        onClicked: choosingTime.open()

        Popover {
            id: choosingTime
            alignment: Qt.AlignRight
            distance: 0
            padding: 16

            contentItem: Lazy {
                active: choosingTime.visible

                sourceComponent: DateTimeField {
                    focus: true
                    editor: timing.editor
                    onAccepted: choosingTime.close()
                }
            }
        }
    }
}
