import QtQuick
import Brindlark.Ui

/// A commit of the history.
ResponseButton {
    id: row

    required property string revision
    required property string subject
    property bool isCurrent: false

    function takeFocus() {
        forceActiveFocus(Qt.TabFocusReason);
    }

    objectName: "commit " + subject
    padding: 7
    title: subject
    tip: subject
    fill: isCurrent ? Look.selected : "transparent"
    Accessible.selected: isCurrent
    Accessible.description: shortRevision.text

    contentItem: Column {
        spacing: 3

        PlainText {
            width: parent.width
            text: row.subject
            maximumLineCount: 2
            elide: Text.ElideRight
        }
        PlainText {
            id: shortRevision
            text: row.revision.slice(0, 8)
            font: Qt.font({family: Look.codeFont.family, pixelSize: 11})
            color: Look.subtle
        }
    }
}
