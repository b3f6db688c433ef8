pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The sheet that finds a chat by its title, its project or what was said in it.
Sheet {
    id: sheet

    required property ChatSearch search

    title: "Search chats"
    width: 540
    height: 375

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
            objectName: "searchField"
            Layout.fillWidth: true
            focus: true
            plain: true
            font: Look.title3Font
            placeholderText: "Search chats and projects"
            onTextChanged: sheet.search.find(text)
            onAccepted: sheet.search.openSelection()
            Keys.onUpPressed: sheet.search.moveSelection(-1)
            Keys.onDownPressed: sheet.search.moveSelection(1)
        }
        ResponseButton {
            objectName: "searchCancel"
            implicitHeight: 28
            horizontalPadding: 6
            title: "Cancel"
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
        model: sheet.search.matches
        currentIndex: -1
        // The next key replaces all rows.
        cacheBuffer: 0
        Accessible.name: "Matching chats"
        delegate: SearchResult {
            required property int index
            required property var model

            width: results.width
            chatTitle: model.title
            project: model.project
            excerpt: model.excerpt
            pinned: model.pinned
            isSelected: index === sheet.search.selection
            onChosen: sheet.search.open(index)
        }
    }
    PlainText {
        objectName: "noMatches"
        anchors.top: divider.bottom
        anchors.horizontalCenter: parent.horizontalCenter
        padding: 40
        visible: sheet.search.selection < 0
        text: "No matching chats"
        color: Look.subtle
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
    Connections {
        target: sheet.search

        function onSelected() {
            results.positionViewAtIndex(sheet.search.selection, ListView.Contain);
            if (sheet.search.selection === 0)
                results.contentY = results.originY - results.topMargin;
        }
    }
}
