pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Attaches the files that are dropped on the composer, and says so while they are dragged over it.
DropArea {
    id: target

    required property SourceImports imports

    keys: ["text/uri-list"]
    // Nothing with a source, which is one in our own windows: a web page can have the user drag the address of any file.
    onEntered: drag => drag.accepted = !drag.source
    onDropped: drop => {
        if (imports.addFiles(drop.urls))
            drop.accept(Qt.CopyAction);
    }

    Lazy {
        anchors.fill: parent
        active: opacity > 0
        opacity: target.containsDrag ? 1 : 0
        sourceComponent: Box {
            objectName: "dropHint"
            radius: 22
            color: Look.faded(Look.ink, 0.92)

            DashedOutline {
                anchors.fill: parent
                radius: 22
                color: Look.accent
            }
            IconLabel {
                anchors.centerIn: parent
                title: "Drop files to attach"
                iconName: "attachment01"
                color: Look.actionText
            }
        }

        Behavior on opacity {
            Ease {
                duration: Look.hoverTime
            }
        }
    }
}
