import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A diff or a text to look over before it is allowed: coloured rows that wrap, with numbers unless `fileKind` is None.
FocusScope {
    id: review

    property alias text: rows.text
    property alias fileKind: rows.fileKind
    /// Opens at the first change instead of the top.
    property bool focusChange: false
    /// Its name for assistive technology.
    property string title

    /// Above the first row and below the last.
    property int padding: 7

    readonly property real contentHeight: view.contentSize.height
    readonly property alias showsEnd: view.showsEnd
    readonly property bool hasNumbers: fileKind !== FileKind.None

    ReviewRows {
        id: rows
    }
    CodeView {
        id: view
        objectName: "code"
        anchors.fill: parent
        focus: true
        source: rows
        wrapped: true
        Accessible.name: review.title
        Component.onCompleted: {
            if (review.focusChange && rows.rowBeforeFirstChange() > 0)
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
            topPadding: review.padding
            bottomPadding: review.padding
            background: Look.bubble
            radius: 10
        }

        Box {
            x: view.style.gutterWidth - width
            y: Math.max(view.style.topPadding - view.origin.y, 0)
            width: 1
            height: Math.min(view.contentSize.height - view.style.bottomPadding - view.origin.y, view.height) - y
            visible: review.hasNumbers
            color: Look.hairline
        }
    }
}
