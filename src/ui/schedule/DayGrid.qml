pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Templates as T
import Brindlark.Ui

/// The days of a month in weeks. The arrow keys pick the days around the chosen one, Page Up and Page Down its months.
///
/// Days are dates at noon, which no clock change moves to another day.
T.Control {
    id: grid

    /// Follows the caller's value only: `picked` asks for another.
    required property date chosen
    required property var userLocale
    /// How many months after that of the chosen day the shown one is.
    property int monthsAhead: 0

    readonly property date month: new Date(chosen.getFullYear(), chosen.getMonth() + monthsAhead, 1, 12)
    readonly property date firstShown: daysAfter(month, -((month.getDay() - userLocale.firstDayOfWeek + 7) % 7))
    readonly property int cellWidth: 32
    readonly property int cellHeight: 28

    signal picked(date day)

    function daysAfter(day: date, days: int): date {
        return new Date(day.getFullYear(), day.getMonth(), day.getDate() + days, 12);
    }

    function monthsAfter(day: date, months: int): date {
        const last = new Date(day.getFullYear(), day.getMonth() + months + 1, 0, 12);
        return daysAfter(last, Math.min(day.getDate() - last.getDate(), 0));
    }

    function pick(day: date) {
        picked(day);
        monthsAhead = 0;
    }

    implicitWidth: 7 * cellWidth
    implicitHeight: weeks.y + 6 * cellHeight
    focusPolicy: Qt.StrongFocus
    Accessible.role: Accessible.Table
    Accessible.name: chosen.toLocaleDateString(userLocale, Locale.LongFormat)
    Keys.onLeftPressed: pick(daysAfter(chosen, -1))
    Keys.onRightPressed: pick(daysAfter(chosen, 1))
    Keys.onUpPressed: pick(daysAfter(chosen, -7))
    Keys.onDownPressed: pick(daysAfter(chosen, 7))
    Keys.onPressed: event => {
        event.accepted = event.key === Qt.Key_PageUp || event.key === Qt.Key_PageDown;
        if (event.accepted)
            pick(monthsAfter(chosen, event.key === Qt.Key_PageUp ? -1 : 1));
    }

    PlainText {
        x: 6
        anchors.verticalCenter: next.verticalCenter
        text: `${grid.userLocale.standaloneMonthName(grid.month.getMonth())} ${grid.month.getFullYear()}`
        font: Look.headlineFont
    }
    Glyph {
        anchors.right: next.left
        anchors.rightMargin: 4
        focusPolicy: Qt.NoFocus
        iconName: "arrowLeft01"
        title: "Previous month"
        onClicked: grid.monthsAhead -= 1
    }
    Glyph {
        id: next
        anchors.right: parent.right
        anchors.rightMargin: 3
        focusPolicy: Qt.NoFocus
        iconName: "arrowRight01"
        title: "Next month"
        onClicked: grid.monthsAhead += 1
    }
    Row {
        y: 32

        Repeater {
            model: 7

            PlainText {
                required property int index

                width: grid.cellWidth
                text: grid.userLocale.standaloneDayName((grid.userLocale.firstDayOfWeek + index) % 7, Locale.NarrowFormat)
                color: Look.subtle
                font: Look.captionFont
                horizontalAlignment: Text.AlignHCenter
            }
        }
    }
    Grid {
        id: weeks
        y: 50
        columns: 7

        Repeater {
            model: 6 * 7

            BaseButton {
                id: cell

                required property int index
                readonly property date day: grid.daysAfter(grid.firstShown, index)
                readonly property bool isChosen: day.getTime() === grid.chosen.getTime()
                readonly property bool isToday: day.getTime() === grid.daysAfter(new Date(), 0).getTime()
                readonly property bool isInMonth: day.getMonth() === grid.month.getMonth()

                objectName: isInMonth ? "day " + day.getDate() : ""
                width: grid.cellWidth
                height: grid.cellHeight
                focusPolicy: Qt.NoFocus
                title: day.toLocaleDateString(grid.userLocale, Locale.LongFormat)
                onClicked: grid.pick(day)

                background: Box {
                    radius: cell.radius
                    color: cell.isChosen ? Look.primaryButton : cell.hovered ? Look.hover : "transparent"

                    FocusRing {
                        visible: cell.isChosen && grid.activeFocus
                    }
                }
                contentItem: PlainText {
                    text: cell.day.getDate()
                    color: cell.isChosen ? Look.buttonLabel : cell.isToday ? Look.accent : Look.foreground
                    opacity: cell.isInMonth || cell.isChosen ? 1 : Look.disabledOpacity
                    font: cell.isToday || cell.isChosen ? Look.headlineFont : Look.controlFont
                    horizontalAlignment: Text.AlignHCenter
                    verticalAlignment: Text.AlignVCenter
                }
            }
        }
    }
}
