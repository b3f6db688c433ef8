import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// A sheet with a search field above a list, in which the arrow keys of the field move a selection.
Sheet {
    id: sheet

    property alias placeholder: field.placeholderText
    property alias closeTitle: closer.title
    property alias model: results.model
    property alias delegate: results.delegate
    /// For assistive technology.
    property string listName
    /// Shown while there is no row.
    property alias emptyText: empty.text

    signal queryEdited(query: string)
    signal stepped(steps: int)
    /// By Return.
    signal accepted()

    function reveal(index: int) {
        results.positionViewAtIndex(index, ListView.Contain);
        if (index === 0)
            results.contentY = results.originY - results.topMargin;
    }

    RowLayout {
        id: head
        x: 17
        y: 13
        width: parent.width - 34
        spacing: Look.gap

        Icon {
            name: "search01"
            color: Look.subtle
        }
        LineField {
            id: field
            objectName: "searchField"
            Layout.fillWidth: true
            focus: true
            plain: true
            font: Look.title3Font
            onTextChanged: sheet.queryEdited(text)
            onAccepted: sheet.accepted()
            Keys.onUpPressed: sheet.stepped(-1)
            Keys.onDownPressed: sheet.stepped(1)
        }
        ResponseButton {
            id: closer
            objectName: "searchCancel"
            implicitHeight: 28
            horizontalPadding: 6
            onClicked: sheet.close()
        }
    }
    Divider {
        id: divider
        y: head.y + head.height + 13
        width: parent.width
    }
    RowList {
        id: results
        anchors.top: divider.bottom
        anchors.bottom: parent.bottom
        // Clear of the sheet's round corners.
        anchors.bottomMargin: 6
        width: parent.width
        topMargin: 9
        bottomMargin: 3
        spacing: 3
        currentIndex: -1
        // The next key replaces all rows.
        cacheBuffer: 0
        Accessible.name: sheet.listName
    }
    PlainText {
        id: empty
        objectName: "noMatches"
        anchors.top: divider.bottom
        anchors.horizontalCenter: parent.horizontalCenter
        padding: 40
        visible: results.count === 0
        color: Look.subtle
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
}
