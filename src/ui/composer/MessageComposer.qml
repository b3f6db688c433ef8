import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The rounded panel in which the user writes the next message. Its host gives it the draft, the model and the action.
Item {
    id: panel

    required property Draft draft
    /// A ComposerAction.
    required property int action
    /// A ChatModel and an Effort.
    required property int chatModel
    required property int effort
    required property Preferences preferences
    required property Dictation dictation
    /// The whole chat. The model menu stays inside it.
    required property Item area
    /// A coding chat calls the models by their full names.
    property bool code: false
    property bool compact: false
    property bool canChooseModel: true
    /// A message sent now interrupts the answer.
    property bool steers: false
    property alias placeholder: editor.placeholder
    property alias editorName: editor.name
    property alias minimumLines: editor.minimumLines
    property alias maximumLines: editor.maximumLines
    /// The editor gives up lines so that the panel is no higher than this, down to `minimumHeight`.
    property real room: Infinity
    property alias filePaste: editor.filePaste
    property real spacing: 14
    /// What stands above the editor.
    property alias status: statusGroup.data
    /// What stands at the left of the tool row, 28 high.
    property alias tools: toolGroup.data

    /// The room for `tools`. The model button makes do with the rest.
    readonly property real toolsWidth: toolRow.sharedWidth - modelButton.minimumWidth
    readonly property FloatingPanel modelMenu: menu
    readonly property real heightAroundEditor: editor.y + spacing + toolRow.height + 8
    readonly property real minimumHeight: heightAroundEditor + editor.minimumHeight

    /// By Return, whatever the action is.
    signal sendRequested()
    /// By the main button.
    signal actionTriggered()
    signal modelChosen(chosen: int)
    signal effortChosen(chosen: int)

    function takeFocus() {
        editor.takeFocus();
    }

    implicitWidth: 736
    implicitHeight: heightAroundEditor + editor.height

    Box {
        anchors.fill: parent
        radius: 22
        color: Look.composer

        Shadow {
            radius: 22
            blur: 12
            offset: 3
            strength: 0.055
        }
        Box {
            anchors.fill: parent
            radius: 22
            color: "transparent"
            border.color: Look.hairline
        }
        MouseArea {
            anchors.fill: parent
            onClicked: panel.takeFocus()
        }
    }
    Column {
        id: statusGroup
        x: 8
        y: 12
        width: panel.width - 2 * x
        spacing: panel.spacing
    }
    ComposerEditor {
        id: editor
        x: 13
        y: statusGroup.y + statusGroup.height + (statusGroup.height > 0 ? panel.spacing : 0) + 4
        width: panel.width - 2 * x
        room: panel.room - panel.heightAroundEditor
        draft: panel.draft
        area: panel.area
        onSendRequested: panel.sendRequested()
    }
    Item {
        id: toolRow

        readonly property real spacing: panel.compact ? 5 : 9
        /// For the host's tools and the model button together.
        readonly property real sharedWidth: ending.x - toolGroup.x - 3 * spacing - 2

        x: 8
        y: editor.y + editor.height + panel.spacing
        width: panel.width - 2 * x
        height: 28

        Row {
            id: toolGroup
            x: panel.compact ? 5 : 2
            spacing: 4
        }
        ModelButton {
            id: modelButton
            x: ending.x - toolRow.spacing - width
            room: toolRow.sharedWidth - toolGroup.width
            enabled: panel.canChooseModel
            chatModel: panel.chatModel
            effort: panel.effort
            code: panel.code
            compact: panel.compact
            onClicked: menu.open()

            ModelMenu {
                id: menu
                area: panel.area
                preferences: panel.preferences
                chatModel: panel.chatModel
                effort: panel.effort
                code: panel.code
                onModelChosen: chosen => panel.modelChosen(chosen)
                onEffortChosen: chosen => panel.effortChosen(chosen)
            }
        }
        Row {
            id: ending
            anchors.right: parent.right
            spacing: toolRow.spacing

            DictateButton {
                dictation: panel.dictation
                draft: panel.draft
            }
            MainButton {
                composerAction: panel.action
                steers: panel.steers
                onClicked: panel.actionTriggered()
            }
        }
    }
}
