pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The panel in which a scheduled task is made or changed. It scrolls when it is given less than its height.
///
/// It keeps the focus, so that Escape and Ctrl+Return always reach it.
FocusScope {
    id: panel

    required property ScheduleEditorState editor

    readonly property real radius: 22

    function isCommitKey(event: KeyEvent): bool {
        return (event.key === Qt.Key_Return || event.key === Qt.Key_Enter) && event.modifiers & Qt.ControlModifier;
    }

    implicitHeight: column.height
    Accessible.role: Accessible.Dialog
    Accessible.name: heading.text
    Keys.onEscapePressed: editor.dismiss()
    Keys.onShortcutOverride: event => event.accepted = isCommitKey(event)
    Keys.onPressed: event => {
        event.accepted = isCommitKey(event);
        if (event.accepted)
            editor.commit();
    }
    Component.onCompleted: {
        instructions.cursorPosition = instructions.length;
        instructions.forceActiveFocus();
    }

    Box {
        anchors.fill: parent
        radius: panel.radius
        color: Look.sheet

        Shadow {
            radius: panel.radius
            blur: 28
            offset: 10
            strength: 0.14
        }
    }
    // A click between the controls is not one beside the panel.
    MouseArea {
        anchors.fill: parent
    }
    ScrollArea {
        anchors.fill: parent
        contentHeight: column.height

        Column {
            id: column

            readonly property real inner: width - 2 * padding

            width: panel.width
            padding: 20
            spacing: 16

            Item {
                width: column.inner
                height: close.height

                PlainText {
                    id: heading
                    anchors.verticalCenter: parent.verticalCenter
                    text: panel.editor.existing ? "Edit scheduled task" : "Schedule a task"
                    font: Look.brandFont
                }
                Glyph {
                    id: close
                    anchors.right: parent.right
                    iconName: "cancel01"
                    title: "Close"
                    KeyNavigation.backtab: commit
                    onClicked: panel.editor.dismiss()
                }
            }
            Box {
                width: column.inner
                height: 120
                radius: 14
                color: Look.faded(Look.ink, 0.32)
                border.color: Look.hairline

                ScrollArea {
                    anchors.fill: parent
                    anchors.margins: 1

                    TextBox.flickable: TextBox {
                        id: instructions
                        objectName: "instructions"
                        plain: true
                        padding: 13
                        placeholderText: "Instructions…"
                        text: panel.editor.prompt
                        Accessible.name: "Instructions"
                        onTextChanged: panel.editor.prompt = text
                    }
                }
            }
            ScheduleTiming {
                width: column.inner
                editor: panel.editor
            }
            BaseButton {
                id: advanced
                objectName: "advanced"
                height: 27
                title: "Advanced"
                rightPadding: 17
                Accessible.description: panel.editor.advanced ? "Expanded" : "Collapsed"
                onClicked: panel.editor.advanced = !panel.editor.advanced

                contentItem: IconLabel {
                    title: advanced.title
                }

                Icon {
                    x: parent.width - width
                    y: 9
                    name: "arrowDown01"
                    size: 10
                    rotation: panel.editor.advanced ? 180 : 0
                }
            }
            Lazy {
                width: column.inner
                active: panel.editor.advanced
                visible: active

                sourceComponent: ScheduleOptions {
                    editor: panel.editor
                }
            }
            Item {
                width: column.inner
                // 18 below the part above it, of which the column gives 16.
                height: 2 + commit.height

                PlainText {
                    objectName: "scheduleMessage"
                    anchors.verticalCenter: commit.verticalCenter
                    width: cancel.x - 10
                    text: panel.editor.message
                    color: Look.orange
                    font: Look.detailFont
                    Accessible.role: Accessible.StaticText
                    Accessible.name: text
                }
                PillButton {
                    id: cancel
                    x: commit.x - 10 - width
                    y: commit.y
                    height: 34
                    horizontalPadding: 16
                    fill: "transparent"
                    title: "Cancel"
                    KeyNavigation.tab: commit
                    onClicked: panel.editor.dismiss()

                    Box {
                        anchors.fill: parent
                        radius: cancel.radius
                        color: "transparent"
                        border.color: Look.faded(Look.foreground, 0.18)
                    }
                }
                PillButton {
                    id: commit
                    objectName: "commitTask"
                    anchors.right: parent.right
                    anchors.bottom: parent.bottom
                    height: 34
                    horizontalPadding: 16
                    prominent: true
                    enabled: panel.editor.valid
                    opacity: enabled ? 1 : 0.5
                    title: panel.editor.existing ? "Save" : "Create"
                    KeyNavigation.tab: close
                    onClicked: panel.editor.commit()
                }
            }
        }
    }
    Box {
        anchors.fill: parent
        radius: panel.radius
        color: "transparent"
        border.color: Look.hairline
    }
}
