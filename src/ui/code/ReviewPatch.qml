pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The change of one file: numbered and tinted rows, and folds for what lies between the hunks. See PatchRows.
FocusScope {
    id: review

    property alias text: rows.patch
    property alias kind: rows.kind
    property alias path: rows.path
    property alias source: rows.source
    property alias wrap: view.wrapped
    /// The row that is marked, and on which the view opens.
    property alias returnRow: rows.returnRow
    property alias opensLines: rows.opensLines
    /// Its name for assistive technology.
    property string title: path

    signal lineOpened(row: int, number: real, code: string)

    Component.onCompleted: view.showRow(rows.markedRow, CodeText.InCentre)

    PatchRows {
        id: rows
        onLineOpened: (row, number, code) => review.lineOpened(row, number, code)
    }
    CodeView {
        id: view
        objectName: "patch"
        anchors.fill: parent
        focus: true
        source: rows
        markedRow: rows.markedRow
        Accessible.name: review.title
        onLabelPressed: row => rows.press(row)

        style {
            fontSize: 12.5
            rowHeight: 21
            lineHeight: 17
            buttonHeight: 32
            gutterWidth: 54
            gutterColor: Look.faded("black", 0.035)
            labelRight: 45
            leftPadding: 10
            rightPadding: 10
            barWidth: 4
            barsTintedRows: true
            background: Look.canvas
        }
        rowButton: BaseButton {
            id: button

            // Untyped, because qmllint knows no Item with a row.
            readonly property var place: parent
            readonly property int row: place?.row ?? -1
            readonly property var fold: rows.folds[row]

            objectName: "fold"
            title: fold?.title ?? ""
            enabled: fold?.canOpen ?? false
            font: Look.detailFont
            radius: 0
            onClicked: rows.press(row)

            background: Box {
                color: button.hovered && button.enabled ? Look.selected : Look.hover
            }
            contentItem: Item {
                Icon {
                    x: 19
                    anchors.verticalCenter: parent.verticalCenter
                    visible: button.enabled
                    name: button.fold?.isOpen ? "arrowUp01" : "unfoldVertical"
                    color: Look.subtle
                }
                PlainText {
                    x: 62
                    anchors.verticalCenter: parent.verticalCenter
                    text: button.title
                    font: button.font
                    color: Look.subtle
                }
            }
        }
    }
}
