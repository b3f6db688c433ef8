import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The composer of a tab's side chat: a field and one button.
Box {
    id: composer

    required property SideChatSession session
    /// A ComposerAction.
    required property int action
    /// The whole chat.
    required property Item area

    signal actionTriggered()

    implicitHeight: Math.max(editor.height + 2 * 5, button.height) + 2 * 10
    radius: 18
    color: Look.composer
    border.color: Look.hairline
    Component.onCompleted: editor.takeFocus()

    MouseArea {
        anchors.fill: parent
        onClicked: editor.takeFocus()
    }
    ComposerEditor {
        id: editor
        objectName: "sideChatEditor"
        x: 15
        y: composer.height - 15 - height
        width: button.x - Look.gap - 5 - x
        enabled: !composer.session.pending
        opacity: enabled ? 1 : Look.disabledOpacity
        draft: composer.session.message
        area: composer.area
        name: placeholder
        placeholder: ChatGreeting.placeholder
        minimumLines: 1
        maximumLines: 6
        lineBreakModifiers: Qt.ShiftModifier | Qt.AltModifier | Qt.ControlModifier | Qt.MetaModifier
        onSendRequested: composer.session.send()
    }
    MainButton {
        id: button
        objectName: "sideChatButton"
        x: composer.width - 10 - width
        y: composer.height - 10 - height
        composerAction: composer.action
        // The keys of the usual tip stop the coding chat.
        tip: title
        onClicked: composer.actionTriggered()
    }
    Connections {
        target: composer.session

        function onFocusRequested() {
            editor.takeFocus();
        }
    }
}
