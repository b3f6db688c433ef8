pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The panel of the project picker: a search, the projects that match, a new project, or none.
Popover {
    id: choices

    required property Workspace workspace

    readonly property ProjectSearch search: workspace.projects.search
    readonly property int rowHeight: 29
    /// Where the pointer last highlighted a row, in the window.
    property point pointer

    function chooseHighlighted() {
        if (search.highlighted < 0)
            return;
        close();
        search.choose();
    }

    function move(rows: int) {
        search.move(rows);
        results.positionViewAtIndex(search.highlighted, ListView.Contain);
    }

    objectName: "projectChoices"
    width: 262
    padding: 7
    margins: 4
    onAboutToShow: search.find("")

    contentItem: Column {
        spacing: 4
        Accessible.role: Accessible.Dialog
        Accessible.name: "Choose project"

        Column {
            id: known
            width: parent.width
            spacing: 4
            visible: choices.workspace.projects.list.projects.length > 0

            LineField {
                objectName: "projectQuery"
                width: parent.width
                height: 28
                leftPadding: 9 + 12 + 5
                rightPadding: 9
                plain: true
                focus: known.visible
                placeholderText: "Search projects"
                onTextEdited: {
                    choices.search.find(text);
                    results.positionViewAtBeginning();
                }
                Keys.onPressed: event => {
                    if (inputMethodComposing)
                        return;
                    if (event.key === Qt.Key_Up || event.key === Qt.Key_Down) {
                        event.accepted = true;
                        choices.move(event.key === Qt.Key_Up ? -1 : 1);
                    } else if (event.key === Qt.Key_Return || event.key === Qt.Key_Enter) {
                        event.accepted = true;
                        if (!event.isAutoRepeat)
                            choices.chooseHighlighted();
                    }
                }

                Icon {
                    x: 9
                    y: 8
                    name: "search01"
                    size: 12
                    color: Look.subtle
                }
            }
            Separator {}
            PlainText {
                width: parent.width
                height: choices.rowHeight
                visible: results.count === 0
                text: "No matching projects"
                color: Look.subtle
                horizontalAlignment: Text.AlignHCenter
                verticalAlignment: Text.AlignVCenter
                Accessible.role: Accessible.StaticText
                Accessible.name: text
            }
            RowList {
                id: results
                width: parent.width
                height: Math.min(count, 5) * choices.rowHeight
                model: choices.search.results
                Accessible.name: "Projects"
                delegate: ProjectChoice {
                    required property int index

                    width: results.width
                    height: choices.rowHeight
                    isHighlighted: index === choices.search.highlighted
                    // A row that the keys have scrolled under a resting pointer does not take the highlight.
                    onPointedAt: place => {
                        if (place.x !== choices.pointer.x || place.y !== choices.pointer.y)
                            choices.search.highlight(index);
                        choices.pointer = place;
                    }
                    onClicked: {
                        choices.search.highlight(index);
                        choices.chooseHighlighted();
                    }
                }
            }
            Separator {}
        }
        Column {
            width: parent.width

            ActionRow {
                objectName: "pickerNewProject"
                focus: !known.visible
                title: "New project"
                iconName: "plusSign"
                onClicked: {
                    choices.close();
                    choices.workspace.window.creatingProject = true;
                }
            }
            ActionRow {
                objectName: "noProject"
                visible: choices.workspace.project.hasFolder
                title: "Don't work in a project"
                iconName: "cancel01"
                onClicked: {
                    choices.close();
                    choices.workspace.chats.clearDraftProject();
                }
            }
        }
    }

    component Separator: Divider {
        x: 8
        width: parent.width - 2 * x
    }

    component ActionRow: ResponseButton {
        id: action

        width: parent.width
        height: choices.rowHeight
        horizontalPadding: 9
        radius: 10
        contentItem: Row {
            spacing: 7

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                name: action.iconName
                color: Look.subtle
            }
            PlainText {
                anchors.verticalCenter: parent.verticalCenter
                text: action.title
            }
        }
    }
}
