import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A table of a reply. It fills the width, and scrolls sideways when it needs more.
ScrollArea {
    id: table

    required property replyPiece piece

    // The scroll bar would touch the last row.
    implicitHeight: cells.implicitHeight + (contentWidth > width ? 4 : 0)
    contentWidth: cells.implicitWidth

    MessageText {
        id: cells
        content: table.piece
        room: table.width
    }
}
