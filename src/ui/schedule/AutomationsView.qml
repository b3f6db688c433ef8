pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The page of the scheduled tasks, with the editor over it while one is added or changed.
FocusScope {
    id: page

    required property Workspace workspace
    /// The empty title line above the page, which is dimmed with it.
    property real headerHeight

    readonly property Schedule schedule: workspace.schedule
    readonly property AutomationList list: schedule.list
    readonly property ScheduleEditorState editor: schedule.editor
    readonly property int margin: width < 600 ? 14 : 28
    readonly property real listWidth: width - 2 * margin
    readonly property bool compact: listWidth < 560
    readonly property int nextRunWidth: listWidth * 0.25
    readonly property int scheduleWidth: listWidth * 0.21

    // No field of the hidden chat keeps the keys.
    Component.onCompleted: forceActiveFocus()

    Blur {
        anchors.fill: parent
        active: page.editor.isOpen
        enabled: !page.editor.isOpen
        focus: enabled
        Accessible.role: Accessible.Pane
        Accessible.name: "Automations"
        Accessible.ignored: !enabled

        AutomationsHeader {
            id: header
            x: page.margin
            y: 12
            width: page.listWidth
            list: page.list
            compact: page.compact
            onAddRequested: page.editor.add()
        }
        Row {
            id: columns
            x: page.margin
            anchors.top: header.bottom
            anchors.topMargin: 20
            visible: !page.compact

            PlainText {
                width: page.listWidth - page.nextRunWidth - page.scheduleWidth - 30
                leftPadding: 14
                text: "Task"
                color: Look.subtle
            }
            PlainText {
                width: page.nextRunWidth
                text: "Next run"
                color: Look.subtle
            }
            PlainText {
                text: "Schedule"
                color: Look.subtle
            }
        }
        RowList {
            id: rows
            objectName: "automations"
            anchors.top: page.compact ? header.bottom : columns.bottom
            anchors.topMargin: 14
            anchors.bottom: banner.active ? banner.top : parent.bottom
            // With the margins, where the highlights and the scroll bar have room.
            width: parent.width
            model: page.list.tasks
            reuseItems: true
            // So that the next row beyond each edge is there for Tab.
            displayMarginBeginning: 8
            displayMarginEnd: 8
            Accessible.name: "Scheduled tasks"
            Keys.onUpPressed: rows.stepFocus(-1)
            Keys.onDownPressed: rows.stepFocus(1)

            delegate: AutomationRow {
                required property int index

                width: rows.width
                margin: page.margin
                compact: page.compact
                nextRunWidth: page.nextRunWidth
                scheduleWidth: page.scheduleWidth
                onEditRequested: page.editor.edit(model.id)
                onResultRequested: page.schedule.automations.openAutomationResult(model.id)
                onToggleRequested: page.schedule.automations.toggleAutomation(model.id)
                onDeleteRequested: confirmation.ask(model.id, name)
                onReached: rows.positionViewAtIndex(index, ListView.Contain)
                // Else Tab and screen readers would find the rows that wait to be used again.
                ListView.onPooled: visible = false
                ListView.onReused: visible = true
            }

            Connections {
                target: page.list

                function onFiltersChanged() {
                    rows.positionViewAtBeginning();
                }
            }
        }
        Lazy {
            id: banner
            anchors.horizontalCenter: parent.horizontalCenter
            anchors.bottom: parent.bottom
            width: Math.min(page.listWidth, 760)
            active: page.workspace.window.error !== ""

            sourceComponent: ErrorBanner {
                error: page.workspace.window.error
                onDismissed: page.workspace.window.dismissError()
            }
        }
        Lazy {
            anchors.centerIn: rows
            active: rows.count === 0

            sourceComponent: Column {
                spacing: 12

                Icon {
                    anchors.horizontalCenter: parent.horizontalCenter
                    name: "calendarClock"
                    size: 28
                    color: Look.accent
                }
                PlainText {
                    objectName: text
                    text: page.list.hasTasks ? "No matching tasks" : "No scheduled tasks"
                    color: Look.subtle
                    Accessible.role: Accessible.StaticText
                    Accessible.name: text
                }
                ResponseButton {
                    objectName: "clearFilters"
                    anchors.horizontalCenter: parent.horizontalCenter
                    visible: page.list.hasTasks
                    horizontalPadding: 8
                    verticalPadding: 4
                    title: "Clear filters"
                    color: Look.actionText
                    onClicked: page.list.clearFilters()
                }
            }
        }
    }
    // It lies over the page like a sheet, but is no popup.
    Lazy {
        anchors.fill: parent
        active: page.editor.isOpen
        onActiveChanged: SecondPresses.noteChange()

        sourceComponent: Item {
            Box {
                anchors.fill: parent
                anchors.topMargin: -page.headerHeight
                color: Qt.rgba(0, 0, 0, 0.45)
            }
            MouseArea {
                anchors.fill: parent
                onClicked: page.editor.dismiss()
            }
            ScheduleEditor {
                x: Math.round((parent.width - width) / 2)
                y: Math.round((parent.height - height) / 2)
                width: Math.min(680, parent.width - 32)
                height: Math.min(implicitHeight, parent.height)
                editor: page.editor
            }
        }
    }
    Alert {
        id: confirmation

        property var task

        function ask(id: var, name: string) {
            task = id;
            message = `“${name}” will no longer run.`;
            open();
        }

        title: "Delete automation?"
        confirmTitle: "Delete"
        destructive: true
        onConfirmed: page.schedule.automations.deleteAutomation(task)
    }
}
