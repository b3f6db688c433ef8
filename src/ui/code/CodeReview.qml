pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A diff or a file to look over: coloured rows that wrap, with numbers unless `fileKind` is None. Given a kind and a
/// `path`, it is a ReviewPatch instead.
FocusScope {
    id: review

    property string text
    property alias fileKind: rows.fileKind
    /// Opens at the first change instead of the top. Not for a ReviewPatch.
    property bool focusChange: false
    /// The row that is marked, and on which the view opens. -1 for none.
    property int returnRow: -1
    /// The numbers of the lines that the file still has are buttons, which emit `lineOpened`.
    property alias opensLines: rows.opensLines
    /// Its name for assistive technology.
    property string title

    // For a ReviewPatch only.
    property string path
    property string source
    property bool wrapLines: true

    readonly property alias rowCount: rows.count
    readonly property bool hasNumbers: fileKind !== FileKind.None
    readonly property bool showsPatch: hasNumbers && path !== ""

    signal lineOpened(row: int, number: real, code: string)

    ReviewRows {
        id: rows
        text: review.showsPatch ? "" : review.text
    }
    Lazy {
        anchors.fill: parent
        sourceComponent: review.showsPatch ? patch : plain
    }
    Component {
        id: patch

        ReviewPatch {
            focus: true
            text: review.text
            kind: review.fileKind
            path: review.path
            source: review.source
            wrap: review.wrapLines
            returnRow: review.returnRow
            opensLines: review.opensLines
            title: review.title
            onLineOpened: (row, number, code) => review.lineOpened(row, number, code)
        }
    }
    Component {
        id: plain

        CodeView {
            id: view
            objectName: "code"
            focus: true
            source: rows
            wrapped: true
            markedRow: review.returnRow
            Accessible.name: review.title
            onLabelPressed: row => review.lineOpened(row, rows.lineNumber(row), rows.code(row))
            Component.onCompleted: {
                if (review.returnRow >= 0 && review.returnRow < rows.count)
                    showRow(review.returnRow, CodeText.InCentre);
                else if (review.focusChange && rows.rowBeforeFirstChange() > 0)
                    showRow(rows.rowBeforeFirstChange(), CodeText.AtTop);
            }

            style {
                fontSize: 12
                rowHeight: review.hasNumbers ? 20 : 26
                textOpacity: 0.92
                gutterWidth: review.hasNumbers ? 65 : 0
                labelRight: 52
                leftPadding: 12
                rightPadding: 12
                topPadding: 7
                bottomPadding: 7
                background: Look.bubble
                radius: 10
            }

            Rectangle {
                x: view.style.gutterWidth - width
                y: Math.max(view.style.topPadding - view.origin.y, 0)
                width: 1
                height: Math.min(view.contentSize.height - view.style.bottomPadding - view.origin.y, view.height) - y
                visible: review.hasNumbers
                color: Look.hairline
            }
        }
    }
}
