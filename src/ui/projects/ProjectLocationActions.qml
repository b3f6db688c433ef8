import QtQuick
import Brindlark.Ui

/// The rows of a menu that say where a project's folder is, and lead there.
MenuGroup {
    id: actions

    required property url folder

    MenuNote {
        title: Desktop.shortPath(actions.folder)
    }
    MenuRow {
        objectName: "showFolder"
        title: "Show in file manager"
        onTriggered: Desktop.openFolder(actions.folder)
    }
    MenuRow {
        objectName: "copyFolderPath"
        title: "Copy folder path"
        onTriggered: Desktop.copy(Desktop.path(actions.folder))
    }
}
