pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The sheet that finds a chat by its title, its project or what was said in it.
SearchSheet {
    id: sheet

    required property ChatSearch search

    title: "Search chats"
    width: 540
    height: 375
    placeholder: "Search chats and projects"
    closeTitle: "Cancel"
    listName: "Matching chats"
    emptyText: "No matching chats"
    model: search.matches
    delegate: SearchResult {
        required property int index
        required property var model

        width: sheet.width
        chatTitle: model.title
        project: model.project
        excerpt: model.excerpt
        pinned: model.pinned
        isSelected: index === sheet.search.selection
        onChosen: sheet.search.open(index)
    }
    onQueryEdited: query => search.find(query)
    onStepped: steps => search.moveSelection(steps)
    onAccepted: search.openSelection()

    Connections {
        target: sheet.search

        function onSelected() {
            sheet.reveal(sheet.search.selection);
        }
    }
}
