import QtQuick
import Brindlark.Ui

/// What went wrong, to read and to copy. Git's own errors can be long, so it scrolls.
ScrollArea {
    property alias text: sentence.text
    property alias horizontalAlignment: sentence.horizontalAlignment

    implicitHeight: sentence.height
    contentHeight: sentence.height
    onTextChanged: contentY = 0

    SelectableText {
        id: sentence
        objectName: "gitFailure"
        width: parent.width
        rightPadding: 12
        color: Look.orange
        Accessible.role: Accessible.AlertMessage
    }
}
