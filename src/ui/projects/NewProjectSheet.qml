import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Asks for a folder that exists and a name, and makes them the project on the screen.
Sheet {
    id: sheet

    required property Workspace workspace

    readonly property NewProject form: workspace.projects.newProject

    function createByKey(event: KeyEvent) {
        if (!event.isAutoRepeat && !nameField.inputMethodComposing)
            form.create();
    }

    title: "Create project"
    width: 520
    padding: 20
    dimming: 0.38
    // The composer gets the focus at once, not after the fade.
    onAboutToHide: Popups.leave(sheet)
    exit: Transition {
        Ease {
            property: "opacity"
            to: 0
            duration: Look.fadeTime
        }
    }
    background: PopupSurface {
        radius: 22
        color: Look.sheet
        shadow {
            blur: 28
            offset: 12
            strength: 0.13
        }
        Accessible.role: Accessible.Dialog
        Accessible.name: sheet.title
    }
    contentItem: Column {
        Keys.onReturnPressed: event => sheet.createByKey(event)
        Keys.onEnterPressed: event => sheet.createByKey(event)

        Item {
            width: parent.width
            height: closeButton.height + 14

            IconLabel {
                height: closeButton.height
                title: sheet.title
                font: Qt.font({family: Look.family, pixelSize: 20, weight: Font.DemiBold})
            }
            Glyph {
                id: closeButton
                objectName: "closeNewProject"
                anchors.right: parent.right
                iconName: "cancel01"
                size: 12
                title: "Close"
                onClicked: sheet.close()
            }
        }
        LineField {
            id: nameField
            objectName: "projectName"
            width: parent.width
            height: 40
            leftPadding: 40 + 1 + 9
            focus: true
            placeholderText: "Project name"
            text: sheet.form.name
            onTextEdited: sheet.form.name = text
            background: Box {
                radius: 12
                color: "transparent"
                border.color: nameField.activeFocus ? Look.accent : Look.hairline

                Icon {
                    x: 13
                    y: 13
                    name: "folder01"
                }
                Divider {
                    x: 40
                    y: 1
                    height: parent.height - 2
                }
            }

            Connections {
                target: sheet.workspace.project
                function onPickingChanged() {
                    nameField.forceActiveFocus();
                }
            }
        }
        PlainText {
            topPadding: 13
            bottomPadding: 8
            text: "Source folder"
        }
        SourceFolderBox {
            width: parent.width
            form: sheet.form
            onRemoved: nameField.forceActiveFocus()
        }
        PlainText {
            objectName: "projectFailure"
            width: parent.width
            topPadding: 8
            visible: text !== ""
            text: sheet.form.failure
            color: Look.orange
            Accessible.role: Accessible.AlertMessage
            Accessible.name: text
        }
        Row {
            anchors.right: parent.right
            topPadding: 32
            spacing: 20

            ResponseButton {
                objectName: "cancelNewProject"
                height: 32
                title: "Cancel"
                color: Look.subtle
                background: null
                onClicked: sheet.close()
            }
            ResponseButton {
                objectName: "createProject"
                height: 32
                horizontalPadding: 14
                radius: 9
                enabled: sheet.form.ready
                opacity: enabled ? 1 : 0.55
                title: "Create project"
                color: Look.buttonLabel
                fill: Look.primaryButton
                tip: sheet.form.hasDirectory ? Desktop.path(sheet.form.directory) : "Add a source folder first"
                onClicked: sheet.form.create()
            }
        }
    }
}
