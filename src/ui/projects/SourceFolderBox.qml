import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The folder of a new project, with the buttons that choose, change and remove it.
Rectangle {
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
        y: Math.round((box.height - (height + 10 + buttons.height)) / 2)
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
        y: path.y + path.height + 10
        spacing: Look.gap

        ResponseButton {
            id: add
            objectName: "addFolder"
            height: 34
            horizontalPadding: 5 + 12
            radius: 17
            title: box.form.hasDirectory ? "Change" : "Add"
            iconName: "folderAdd"
            tip: "Choose an existing codebase"
            onClicked: box.form.choose()

            Rectangle {
                x: 5
                y: 3
                z: -1
                width: add.width - 2 * x
                height: 28
                radius: 14
                color: Look.hover
            }
        }
        Glyph {
            objectName: "removeFolder"
            y: 4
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
