import QtQuick
import Brindlark.Ui

/// What went wrong, to read and to copy. Git's own errors can be long, so it scrolls, from the end: the reason comes last.
ScrollArea {
    property alias text: sentence.text
    property alias horizontalAlignment: sentence.horizontalAlignment

    function showEnd() {
        contentY = Math.max(contentHeight - height, 0);
    }

    implicitHeight: sentence.height
    contentHeight: sentence.height
    onTextChanged: showEnd()
    onHeightChanged: showEnd()
    onContentHeightChanged: showEnd()

    SelectableText {
        id: sentence
        objectName: "gitFailure"
        width: parent.width
        rightPadding: 12
        color: Look.orange
        Accessible.role: Accessible.AlertMessage
    }
}
