pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The folders from the project's root down to a folder or file, each a button, and then its own name.
Row {
    id: bar

    required property ProjectItem item

    spacing: 5

    Repeater {
        model: bar.item.parents
        delegate: Row {
            id: crumb

            required property string modelData
            required property int index
            readonly property string name: bar.item.nameOf(modelData)

            spacing: bar.spacing

            ResponseButton {
                objectName: `crumb ${crumb.index}`
                height: 26
                horizontalPadding: crumb.index === 0 ? 6 : 3
                iconName: crumb.index === 0 ? "folder01" : ""
                title: crumb.index === 0 ? "" : crumb.name
                tip: crumb.modelData
                Accessible.name: `Open ${crumb.name}`
                onClicked: bar.item.showFolder(crumb.modelData)
            }
            Icon {
                y: 9
                name: "arrowRight01"
                size: 9
                color: Look.subtle
            }
        }
    }
    IconLabel {
        height: 26
        title: bar.item.name
        Accessible.role: Accessible.StaticText
        Accessible.name: title

        Tip {
            text: bar.item.path
        }
    }
}
