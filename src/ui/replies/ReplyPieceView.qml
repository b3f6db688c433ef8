pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Shows a piece of a reply by its kind. While the reply grows, give the same view the new piece.
Lazy {
    id: chooser

    required property Workspace workspace
    required property replyPiece piece

    sourceComponent: piece.isCode ? code : piece.isTable ? table : prose

    Component {
        id: prose

        MessageText {
            objectName: "replyProse"
            content: chooser.piece
            room: chooser.width
            onLinkActivated: link => chooser.workspace.pane.openBrowser(link)
        }
    }
    Component {
        id: table

        ReplyTableView {
            piece: chooser.piece
            onLinkActivated: link => chooser.workspace.pane.openBrowser(link)
        }
    }
    Component {
        id: code

        ReplySnippet {
            piece: chooser.piece
            onInsertRequested: chooser.workspace.replies.insertCode(piece)
        }
    }
}
