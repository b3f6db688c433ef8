pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The changed files in the side pane, or why there are none.
Item {
    id: files

    required property InspectorState changes

    signal chosen(path: string)

    implicitHeight: changes.fileCount > 0 ? Math.min(32 * changes.fileCount, 220) : reason.height

    RowList {
        id: list
        anchors.fill: parent
        visible: count > 0
        bottomMargin: limit.visible ? limit.height : 0
        model: files.changes.files
        Accessible.name: "Changed files"
        Keys.onUpPressed: list.stepFocus(-1)
        Keys.onDownPressed: list.stepFocus(1)
        delegate: ResponseButton {
            id: row

            required property int index
            required property string path
            required property string name
            required property bool isNew
            required property bool counted
            required property int plus
            required property int minus

            objectName: "paneFile " + path
            x: 10
            width: list.width - 2 * x
            height: 32
            topInset: 2
            bottomInset: 2
            horizontalPadding: 7
            title: name
            onClicked: files.chosen(path)
            onVisualFocusChanged: if (visualFocus) list.positionViewAtIndex(index, ListView.Contain)

            contentItem: RowLayout {
                spacing: 6

                IconLabel {
                    Layout.fillWidth: true
                    spacing: 7
                    iconName: "file01"
                    title: row.name
                    elide: Text.ElideMiddle
                }
                PlainText {
                    visible: row.isNew
                    text: "new"
                    color: Look.added
                    font: Look.captionFont
                }
                ReviewCounts {
                    visible: row.counted
                    plus: row.plus
                    minus: row.minus
                    showsMinus: !row.isNew
                    grouped: false
                }
            }
        }

        PlainText {
            id: limit
            parent: list.contentItem
            x: 17
            y: list.originY + list.contentHeight
            height: 20
            visible: files.changes.limited
            text: "Showing the first 80 new files"
            color: Look.subtle
            font: Look.captionFont
        }
    }
    SelectableText {
        id: reason
        objectName: "paneReason"
        width: files.width
        leftPadding: 16
        rightPadding: 16
        topPadding: 4
        visible: !list.visible
        text: files.changes.failure
            || (files.changes.inWorkTree ? "No Git changes" : "Open a site preview to see its files.")
        color: files.changes.failure === "" ? Look.subtle : Look.orange
        opacity: files.changes.isLoaded ? 1 : 0
    }
}
