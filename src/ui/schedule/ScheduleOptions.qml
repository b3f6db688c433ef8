import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What the editor of a task shows under "Advanced".
Column {
    id: options

    required property ScheduleEditorState editor

    spacing: 9

    LineField {
        id: name
        objectName: "taskName"
        width: parent.width
        height: 32
        placeholderText: "Task name (optional)"
        text: options.editor.name
        onTextChanged: options.editor.name = text

        background: Box {
            radius: 8
            color: Look.faded(Look.ink, 0.45)
            border.color: name.activeFocus ? Look.accent : Look.hairline
        }
    }
    Row {
        visible: picker.titles.length > 0
        spacing: Look.gap

        PlainText {
            id: caption
            anchors.verticalCenter: parent.verticalCenter
            width: Math.ceil(implicitWidth)
            text: picker.title
        }
        Picker {
            id: picker
            objectName: "taskProject"
            width: options.width - caption.width - parent.spacing
            title: "Project"
            titles: options.editor.projects
            currentIndex: options.editor.project
            onChosen: index => options.editor.project = index
        }
    }
    Toggle {
        objectName: "taskPaused"
        visible: options.editor.existing
        title: "Paused"
        checked: options.editor.paused
        onToggled: options.editor.paused = checked
    }
    PlainText {
        width: parent.width
        text: "Runs in a new chat while Brindlark is open on this computer. "
            + "Uses Ask for approval and counts toward your model allowance."
        color: Look.subtle
        font: Look.detailFont
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
}
