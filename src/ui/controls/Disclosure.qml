import QtQuick
import Brindlark.Ui

/// A heading that shows and hides what stands in it, one item below the other. The caller gives the width.
Column {
    id: disclosure

    default property alias content: body.data
    property alias title: heading.title
    property alias color: heading.color
    property alias font: heading.font
    property bool expanded: false

    spacing: 6

    data: [
        ResponseButton {
            id: heading
            objectName: "disclose " + title
            implicitHeight: 22
            leftPadding: 18
            rightPadding: 6
            radius: 6
            Accessible.description: disclosure.expanded ? "Expanded" : "Collapsed"
            onClicked: disclosure.expanded = !disclosure.expanded

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                name: "arrowRight01"
                color: heading.color
                rotation: disclosure.expanded ? 90 : 0

                Behavior on rotation {
                    Ease {
                        duration: Look.pressTime
                    }
                }
            }
        },
        Column {
            id: body
            width: disclosure.width
            visible: disclosure.expanded
            spacing: disclosure.spacing
        }
    ]
}
