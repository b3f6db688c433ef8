import QtQuick
import Brindlark.Ui

/// The bubble with the beginning of the prompt whose mark is pointed at.
Box {
    id: bubble

    /// Null hides it.
    required property PromptMarkButton mark

    readonly property int margin: 12

    objectName: "promptPreview"
    width: Math.ceil(words.contentWidth) + 2 * margin
    height: Math.ceil(words.height) - 3 + 2 * words.y
    radius: 12
    color: Look.material
    visible: opacity > 0
    opacity: mark && mark.preview !== "" ? 1 : 0
    // The words stay while it fades.
    onMarkChanged: if (mark?.preview) words.text = mark.preview

    Behavior on opacity {
        Ease {
            duration: Look.time(120)
        }
    }
    Shadow {
        radius: 12
        blur: 10
        offset: 3
    }
    Box {
        anchors.fill: parent
        radius: 12
        color: "transparent"
        border.color: Look.hairline
    }
    PlainText {
        id: words
        // Lines in Arabic or Hebrew end at the right edge of the room for them.
        x: bubble.margin - (horizontalAlignment === Text.AlignRight ? width - contentWidth : 0)
        y: 9
        width: 258 - 2 * bubble.margin
        lineHeightMode: Text.FixedHeight
        lineHeight: 16 + 3
        maximumLineCount: 3
        elide: Text.ElideRight
    }
}
