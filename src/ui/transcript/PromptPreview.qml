import QtQuick
import Brindlark.Ui

/// The bubble with the beginning of the prompt whose mark is pointed at.
Box {
    id: bubble

    /// Null hides it.
    required property PromptMarkButton mark

    objectName: "promptPreview"
    width: Math.ceil(words.contentWidth) + 2 * words.x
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
        x: 12
        y: 9
        width: 258 - 2 * x
        lineHeightMode: Text.FixedHeight
        lineHeight: 16 + 3
        maximumLineCount: 3
        elide: Text.ElideRight
    }
}
