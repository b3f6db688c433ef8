import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The folder of a new project, with the buttons that choose, change and remove it.
Box {
    id: box

    required property NewProject form

    signal removed()

    height: 104
    radius: 10
    color: "transparent"
    border.color: Look.hairline

    ResponseButton {
        id: path
        objectName: "sourceFolder"
        x: Math.round((box.width - width) / 2)
        y: Math.round((box.height - (height + 13 + buttons.height)) / 2)
        width: Math.min(implicitWidth, box.width)
        horizontalPadding: 14
        title: box.form.hasDirectory ? Desktop.shortPath(box.form.directory) : "Link a folder on this computer"
        tip: box.form.hasDirectory ? Desktop.path(box.form.directory) : add.tip
        color: Look.subtle
        elide: Text.ElideMiddle
        background: null
        onClicked: box.form.choose()
    }
    Row {
        id: buttons
        x: Math.round((box.width - width) / 2)
        y: path.y + path.height + 13
        spacing: Look.gap

        PillButton {
            id: add
            objectName: "addFolder"
            implicitHeight: 28
            title: box.form.hasDirectory ? "Change" : "Add"
            iconName: "folderAdd"
            fill: Look.hover
            tip: "Choose an existing codebase"
            onClicked: box.form.choose()
        }
        Glyph {
            objectName: "removeFolder"
            y: 1
            visible: box.form.hasDirectory
            iconName: "cancel01"
            size: 11
            title: "Remove folder"
            onClicked: {
                box.form.removeFolder();
                box.removed();
            }
        }
    }
}
