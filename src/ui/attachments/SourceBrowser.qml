pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The sheet that lists and searches all sources of the chat.
SearchSheet {
    id: sheet

    required property SourceSearch search

    title: "Sources"
    width: 560
    height: 390
    placeholder: "Search sources"
    closeTitle: "Done"
    listName: "Matching sources"
    emptyText: "No matching sources"
    model: search.matches
    delegate: Item {
        id: row

        required property int index
        required property var source

        width: sheet.width
        height: match.height

        SourceMatch {
            id: match
            x: 9
            width: row.width - 2 * x
            item: row.source
            isSelected: row.index === sheet.search.selection
            onClicked: sheet.search.open(row.index)
        }
    }
    onQueryEdited: query => search.find(query)
    onStepped: steps => search.moveSelection(steps)
    onAccepted: search.open(search.selection)
    onClosed: search.end()

    Connections {
        target: sheet.search

        function onSelected() {
            sheet.reveal(sheet.search.selection);
        }
        function onLinkChosen() {
            sheet.close();
        }
    }
}
