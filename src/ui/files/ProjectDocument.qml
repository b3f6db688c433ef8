pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The file of the project that a tab shows as text, below its path and actions.
FilePane {
    id: pane

    readonly property ShownDocument document: workspace.files.document(tab, pane)

    objectName: "projectDocument"

    DocumentHeader {
        id: header
        x: 10
        width: pane.width - 2 * x
        height: 46
        tab: pane.tab
        document: pane.document
        onAsked: pane.document.ask(text.selectionStart, text.selectionEnd)
        onPreviewRequested: pane.workspace.preview.site.previewDocument(pane.tab)
    }
    Divider {
        id: divider
        y: header.height
        width: pane.width
    }
    FileTextView {
        id: text
        anchors.top: divider.bottom
        anchors.bottom: parent.bottom
        width: pane.width
        visible: pane.document.failure === ""
        focus: true
        document: pane.document
    }
    Lazy {
        x: 14
        y: text.y + 14
        sourceComponent: pane.document.failure !== "" ? failure : pane.document.isShown ? null : opening
    }

    Component {
        id: opening

        WorkingText {
            title: "Opening file"
        }
    }
    Component {
        id: failure

        Column {
            spacing: 10

            PlainText {
                objectName: "documentFailure"
                width: pane.width - 2 * 14
                text: pane.document.failure
                color: Look.subtle
                Accessible.role: Accessible.StaticText
                Accessible.name: pane.document.failure
            }
            PushButton {
                objectName: "readAgain"
                title: "Try again"
                color: Look.actionText
                onClicked: pane.tab.reloadContent()
            }
        }
    }
}
