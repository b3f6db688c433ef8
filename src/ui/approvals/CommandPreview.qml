import QtQuick
import Brindlark.Ui

/// A command as it will run. One of more than a few lines scrolls.
Box {
    property alias text: command.text
    readonly property alias showsEnd: command.showsEnd

    implicitHeight: command.height + 2 * command.y
    radius: 10
    color: Look.faded(Look.ink, 0.44)

    CodeView {
        id: command
        objectName: "code"
        y: 9
        width: parent.width
        height: Math.min(implicitHeight, 78)
        wrapped: true
        Accessible.name: "Preview"

        style {
            fontSize: 12
            rowHeight: 15
            lineHeight: 15
            leftPadding: 12
            rightPadding: 12
        }
    }
}
