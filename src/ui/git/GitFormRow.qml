pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The small form of the Git panel that is open, if any: for a branch, a remote or the identity.
RowLayout {
    id: row

    required property GitPanelState git

    readonly property GitForms forms: git.forms

    signal closed()

    function saveIdentity() {
        if (forms.name !== "" && forms.email !== "")
            git.saveIdentity();
    }

    visible: forms.shown !== GitForms.Kind.none
    spacing: Look.gap
    onVisibleChanged: if (!visible) closed()

    Form {
        active: row.forms.shown === GitForms.Kind.branch
        sourceComponent: RowLayout {
            spacing: Look.gap

            Field {
                placeholderText: "New branch name"
                text: row.forms.branch
                onTextEdited: row.forms.branch = text
                Component.onCompleted: forceActiveFocus()
            }
            GitButton {
                enabled: row.forms.branch !== ""
                prominent: true
                title: "Create and switch"
                onClicked: row.git.createBranch()
            }
        }
    }
    Form {
        active: row.forms.shown === GitForms.Kind.remote
        sourceComponent: RowLayout {
            spacing: Look.gap

            Field {
                Layout.fillWidth: false
                Layout.preferredWidth: 100
                placeholderText: "Name"
                text: row.forms.remoteName
                onTextEdited: row.forms.remoteName = text
            }
            Field {
                placeholderText: "HTTPS or SSH repository URL"
                text: row.forms.address
                onTextEdited: row.forms.address = text
                Component.onCompleted: forceActiveFocus()
            }
            GitButton {
                enabled: row.forms.remoteName !== "" && row.forms.address !== ""
                prominent: true
                title: "Connect"
                onClicked: row.git.connectRemote()
            }
        }
    }
    Form {
        active: row.forms.shown === GitForms.Kind.identity
        sourceComponent: RowLayout {
            spacing: Look.gap

            Field {
                placeholderText: "Author name"
                text: row.forms.name
                onTextEdited: row.forms.name = text
                onAccepted: row.saveIdentity()
                Component.onCompleted: forceActiveFocus()
            }
            Field {
                placeholderText: "Commit email"
                text: row.forms.email
                onTextEdited: row.forms.email = text
                onAccepted: row.saveIdentity()
            }
            GitButton {
                enabled: row.forms.name !== "" && row.forms.email !== ""
                prominent: true
                title: "Save for this repository"
                onClicked: row.saveIdentity()
            }
        }
    }
    GitButton {
        title: "Cancel"
        onClicked: row.forms.shown = GitForms.Kind.none
    }

    component Form: Lazy {
        Layout.fillWidth: true
        visible: active
    }
    component Field: LineField {
        objectName: placeholderText
        Layout.fillWidth: true

        DimsLate on opacity {}
    }
}
