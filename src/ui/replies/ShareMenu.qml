import QtQuick
import Brindlark.Ui

/// The ways in which a text can be passed on.
PopupMenu {
    id: menu

    signal emailChosen()
    signal fileChosen()

    MenuRow {
        title: "Email…"
        onTriggered: menu.emailChosen()
    }
    MenuRow {
        objectName: "saveAsFile"
        title: "Save as file…"
        onTriggered: menu.fileChosen()
    }
}
