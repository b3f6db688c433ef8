pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The pages of a site, with a search. It finds them when it is made, so it is made for each opening.
Popover {
    id: popover

    /// The file that the site begins with.
    required property string entry
    /// The path of the page that is shown.
    required property string current

    readonly property int rowHeight: 32
    readonly property PageList pages: PageList {
        entry: popover.entry
        query: field.text
        onChosen: path => popover.chosen(path)
    }

    signal chosen(path: string)

    width: 304
    padding: 8

    contentItem: Column {
        spacing: 6
        Accessible.role: Accessible.Dialog
        Accessible.name: "Preview pages"

        LineField {
            id: field
            objectName: "pageQuery"
            width: parent.width
            height: 30
            leftPadding: 9 + 16 + 9
            rightPadding: 9
            plain: true
            focus: true
            placeholderText: "Find a page"
            onAccepted: popover.pages.submit()
            Keys.onDownPressed: list.stepFocus(1)

            Icon {
                x: 10
                y: 8
                name: "search01"
                color: Look.subtle
            }
        }
        Divider {
            width: parent.width
        }
        Item {
            width: parent.width
            height: popover.rowHeight
            visible: list.count === 0

            Lazy {
                anchors.centerIn: parent
                active: popover.pages.isFinding
                sourceComponent: WorkingText {
                    title: "Finding pages"
                }
            }
            PlainText {
                objectName: "noPages"
                x: 9
                anchors.verticalCenter: parent.verticalCenter
                visible: !popover.pages.isFinding
                text: "No matching pages"
                color: Look.subtle
                Accessible.role: Accessible.StaticText
                Accessible.name: text
            }
        }
        RowList {
            id: list
            objectName: "pages"
            // Into the padding, where a row's focus ring and the scroll bar have room.
            x: -5
            width: parent.width - 2 * x
            height: Math.min(count, 8) * popover.rowHeight
            visible: count > 0
            currentIndex: -1
            model: popover.pages.matching
            Accessible.name: "Pages"
            Keys.onUpPressed: list.stepFocus(-1)
            Keys.onDownPressed: list.stepFocus(1)
            delegate: ResponseButton {
                id: row

                required property int index
                required property string modelData

                readonly property bool isCurrent: modelData === popover.current

                objectName: "page " + modelData
                x: -list.x
                width: list.width - 2 * x
                height: popover.rowHeight
                horizontalPadding: 9
                title: modelData
                tip: modelData
                Accessible.selected: isCurrent
                onActiveFocusChanged: if (activeFocus) list.positionViewAtIndex(index, ListView.Contain)
                onClicked: popover.chosen(modelData)

                contentItem: Item {
                    Icon {
                        x: 1
                        anchors.verticalCenter: parent.verticalCenter
                        name: popover.pages.isEntry(row.title) ? "home01" : "file01"
                        color: Look.subtle
                    }
                    IconLabel {
                        x: 16 + 9
                        width: parent.width - x - (row.isCurrent ? tick.width + 13 : 0)
                        height: parent.height
                        title: row.title
                        elide: Text.ElideMiddle
                    }
                    Icon {
                        id: tick
                        anchors.right: parent.right
                        anchors.verticalCenter: parent.verticalCenter
                        visible: row.isCurrent
                        name: "tick02"
                        color: Look.accent
                    }
                }
            }
        }
    }
}
