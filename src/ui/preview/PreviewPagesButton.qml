pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Opens the list of a site's pages, which exists only while it is open.
ResponseButton {
    id: button

    required property TabSite site

    signal chosen(path: string)

    objectName: "previewPages"
    implicitWidth: 32
    implicitHeight: 26
    title: "Preview pages"
    tip: "Browse pages in this site"
    onClicked: list.active = true

    contentItem: Item {
        Icon {
            x: 4
            y: 6
            name: "browser"
            color: Look.subtle
        }
        Icon {
            x: 4 + 14 + 3
            y: 9
            name: "arrowDown01"
            size: 8
            color: Look.subtle
        }
    }

    Lazy {
        id: list

        anchors.fill: parent
        active: false
        sourceComponent: PreviewPages {
            visible: true
            alignment: Qt.AlignLeft
            distance: 10
            entry: button.site.entry
            current: button.site.pagePath
            onChosen: path => {
                close();
                button.chosen(path);
            }
            onClosed: list.active = false
        }
    }
}
