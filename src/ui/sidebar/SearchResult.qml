import QtQuick
import Brindlark.Ui

/// A chat that the search has found. Its three texts are each a MarkedText.
Item {
    id: result

    required property var chatTitle
    required property var project
    required property var excerpt
    required property bool pinned
    required property bool isSelected

    signal chosen()

    implicitHeight: Math.ceil(titleLine.height + (excerptLine.whole === "" ? 0 : 4 + excerptLine.height)) + 20

    ResponseButton {
        objectName: "match " + title
        x: 9
        width: result.width - 18
        height: result.height
        radius: 9
        title: titleLine.whole
        fill: result.isSelected ? Look.faded(Look.accent, 0.15) : "transparent"
        // The arrow keys of the search field lead here.
        focusPolicy: Qt.NoFocus
        contentItem: null
        Accessible.selected: result.isSelected
        Accessible.description: `${projectLine.whole} ${excerptLine.whole}`
        onClicked: result.chosen()
    }
    Icon {
        x: 19
        y: 11
        name: result.pinned ? "pin" : "bubbleChat"
        color: Look.subtle
    }
    MarkedLine {
        id: titleLine
        x: 43
        y: 10
        width: projectLine.x + projectLine.width - projectLine.contentWidth - 26 - x
        parts: result.chatTitle
    }
    MarkedLine {
        id: projectLine
        x: result.width - 19 - width
        y: 10
        width: 155
        parts: result.project
        color: Look.subtle
        horizontalAlignment: Text.AlignRight
    }
    MarkedLine {
        id: excerptLine
        x: 43
        y: titleLine.y + titleLine.height + 4
        width: result.width - 19 - x
        visible: whole !== ""
        parts: result.excerpt
        font: Look.detailFont
        color: Look.subtle
    }
}
