import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A block of code as a card, with its language and what can be done with it.
Box {
    id: card

    required property replyPiece piece

    signal insertRequested()

    implicitHeight: code.y + code.implicitHeight
    radius: 20
    color: Look.bubble

    IconLabel {
        x: 21
        width: insert.x - x - 10
        height: divider.y
        iconName: "sourceCode"
        title: card.piece.title
        spacing: 10
        font: Look.weighted(Look.controlFont, Font.Medium)
    }
    Glyph {
        id: insert
        objectName: "insertCode"
        x: copy.x - width - 10
        y: copy.y
        iconName: "arrowRightToLine"
        title: "Insert into draft"
        onClicked: card.insertRequested()
    }
    CopyButton {
        id: copy
        objectName: "copyCode"
        x: card.width - width - 13
        y: (divider.y - height) / 2
        title: hasCopied ? "Copied" : "Copy code"
        onClicked: copy.copy(card.piece.body)
    }
    Divider {
        id: divider
        y: 48
        width: card.width
    }
    CodeView {
        id: code
        y: divider.y + divider.height
        width: card.width
        text: card.piece.body
        wrapped: false
        style {
            fontSize: Look.codeFont.pixelSize
            rowHeight: 20
            leftPadding: 20
            rightPadding: 20
            topPadding: 16
            bottomPadding: 15
            radius: card.radius
        }
    }
    // A rectangle's own border would replace its fill, and the hairline is meant to darken that.
    Box {
        anchors.fill: parent
        radius: card.radius
        color: "transparent"
        border.color: Look.hairline
    }
}
