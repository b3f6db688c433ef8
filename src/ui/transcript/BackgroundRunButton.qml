import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Leads back to the chat that is being answered.
Item {
    id: place

    required property BackgroundRun run

    readonly property bool isAsking: run.request !== ""

    signal clicked()

    implicitHeight: button.height + 9

    ResponseButton {
        id: button
        objectName: "backgroundRun"
        width: parent.width
        horizontalPadding: 14
        verticalPadding: 10
        radius: 14
        fill: Look.sheet
        title: `${place.run.request || "Running"} · ${place.run.projectName}, ${place.run.title}`
        tip: place.run.path
        onClicked: place.clicked()

        contentItem: Item {
            implicitHeight: Math.ceil(lines.height)

            Icon {
                x: 2
                anchors.verticalCenter: parent.verticalCenter
                name: place.isAsking ? "hand" : "folder01"
                color: Look.accent
            }
            Column {
                id: lines
                x: 18 + 10
                width: arrow.x - 10 - x
                spacing: 3

                RowLayout {
                    width: parent.width
                    spacing: 6

                    PlainText {
                        visible: place.isAsking
                        text: place.run.request
                        font: Look.weighted(Look.controlFont, Font.Medium)
                    }
                    WorkingText {
                        visible: !place.isAsking
                        title: "Running"
                        font: Look.weighted(Look.controlFont, Font.Medium)
                        Accessible.ignored: true
                    }
                    PlainText {
                        text: "·"
                        color: Look.subtle
                    }
                    PlainText {
                        Layout.fillWidth: true
                        text: place.run.projectName
                        wrapMode: Text.NoWrap
                        elide: Text.ElideMiddle
                    }
                }
                PlainText {
                    width: parent.width
                    text: place.run.title
                    color: Look.subtle
                    wrapMode: Text.NoWrap
                    maximumLineCount: 1
                    elide: Text.ElideRight
                }
            }
            Icon {
                id: arrow
                x: parent.width - width
                anchors.verticalCenter: parent.verticalCenter
                name: "arrowRight01"
                color: Look.subtle
            }
        }
    }
}
