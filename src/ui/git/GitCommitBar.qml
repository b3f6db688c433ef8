import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Who commits, the message, and the button that commits what is staged.
RowLayout {
    id: bar

    required property GitPanelState git
    /// False while a menu or a question lies over the panel.
    property bool takesShortcut: true

    readonly property GitForms forms: git.forms

    function focusMessage() {
        message.forceActiveFocus();
    }

    spacing: Look.gap
    Component.onCompleted: if (forms.shown === GitForms.Kind.none) focusMessage()

    Glyph {
        objectName: "identity"
        iconName: "userCircle"
        title: "Set commit identity"
        tip: bar.forms.name === "" ? title : `${bar.forms.name} <${bar.forms.email}>`
        onClicked: bar.forms.shown = GitForms.Kind.identity
    }
    Box {
        Layout.fillWidth: true
        implicitHeight: Math.ceil(message.contentHeight / message.lineCount) * Math.min(message.lineCount, 3) + 20
        radius: 10
        color: Look.sheet

        TapHandler {
            onTapped: bar.focusMessage()
        }
        ScrollArea {
            anchors.fill: parent
            anchors.margins: 10

            TextBox.flickable: TextBox {
                id: message
                objectName: placeholderText
                plain: true
                placeholderText: "Commit message"
                text: bar.forms.message
                onTextChanged: bar.forms.message = text

                DimsLate on opacity {}
            }
        }
    }
    GitButton {
        id: commit
        objectName: "commit"
        enabled: bar.git.canCommit
        prominent: true
        title: bar.git.stagedCount > 0 ? `Commit ${bar.git.stagedCount} staged` : "Commit staged"
        onClicked: bar.git.commit()

        Shortcut {
            sequences: ["Ctrl+Return", "Ctrl+Enter"]
            enabled: commit.enabled && bar.takesShortcut
            autoRepeat: false
            onActivated: bar.git.commit()
        }
    }
}
