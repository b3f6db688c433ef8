import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The day, hour and minute of the next run, in the week and with the clock of the user's locale.
FocusScope {
    id: field

    required property ScheduleEditorState editor

    readonly property var userLocale: Qt.locale(editor.localeName)
    readonly property bool isAfternoon: editor.hour >= 12

    /// The user has pressed Return. Every change has reached the editor before.
    signal accepted()

    function stepHour(steps: int) {
        const before = editor.hour;
        editor.setClock((before + steps + 24) % 24, editor.minute);
        // The hour that spring skips has turned into this one again.
        if (editor.hour === before)
            editor.setClock((before + 2 * steps + 24) % 24, editor.minute);
    }

    function setHour(typed: int) {
        // "15" means the afternoon on any clock.
        const isHalfDay = editor.hasTwelveHours && typed >= 1 && typed <= 12;
        editor.setClock(isHalfDay ? typed % 12 + (isAfternoon ? 12 : 0) : typed, editor.minute);
    }

    implicitWidth: days.width
    implicitHeight: clock.y + clock.height
    Accessible.role: Accessible.Grouping
    Accessible.name: "Next run"
    Keys.onReturnPressed: accepted()
    Keys.onEnterPressed: accepted()

    DayGrid {
        id: days
        focus: true
        userLocale: field.userLocale
        chosen: new Date(field.editor.year, field.editor.month - 1, field.editor.day, 12)
        onPicked: day => field.editor.setDay(day.getFullYear(), day.getMonth() + 1, day.getDate())
    }
    Divider {
        y: days.height + 8
        width: parent.width
    }
    Row {
        id: clock
        x: Math.round((parent.width - width) / 2)
        y: days.height + 21
        spacing: 4

        ClockField {
            objectName: "hour"
            Accessible.name: "Hour"
            value: field.editor.hasTwelveHours ? field.editor.hour % 12 || 12 : field.editor.hour
            digits: field.editor.hasTwelveHours ? 1 : 2
            highest: 23
            onStepped: steps => field.stepHour(steps)
            onTyped: number => field.setHour(number)
        }
        PlainText {
            anchors.verticalCenter: parent.verticalCenter
            text: ":"
        }
        ClockField {
            objectName: "minute"
            Accessible.name: "Minute"
            value: field.editor.minute
            highest: 59
            onStepped: steps => field.editor.setClock(field.editor.hour, (value + steps + 60) % 60)
            onTyped: number => field.editor.setClock(field.editor.hour, number)
        }
        Item {
            width: 4
            height: 1
            visible: field.editor.hasTwelveHours
        }
        Segments {
            objectName: "halfOfDay"
            anchors.verticalCenter: parent.verticalCenter
            visible: field.editor.hasTwelveHours
            title: "Half of the day"
            titles: [field.userLocale.amText, field.userLocale.pmText]
            currentIndex: field.isAfternoon ? 1 : 0
            onChosen: index => field.editor.setClock(field.editor.hour % 12 + 12 * index, field.editor.minute)
        }
    }
}
