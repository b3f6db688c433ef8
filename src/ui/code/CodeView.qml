pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// The one view for code of any length: a `text`, or the rows of a `source`. See CodeText.
CodeText {
    id: view

    /// Stands in the place of each row that is a button. Its `parent.row` is that row.
    property Component rowButton

    // What an EditMenu asks of its editor.
    readonly property bool readOnly: true
    readonly property bool canPaste: false

    readonly property bool showsEnd: width > 0 && origin.y + height >= contentSize.height - style.bottomPadding

    clip: true
    keepsSelection: editMenu.isOpen
    Accessible.role: Accessible.EditableText
    Accessible.readOnly: true
    Accessible.multiLine: true
    Accessible.selectableText: true
    Accessible.name: "Code"

    style {
        fontFamily: Look.codeFont.family
        labelFont: Qt.font({family: Look.codeFont.family, pixelSize: 12})
        selectionColor: Look.selection
        markColor: Look.selected
        accent: Look.accent
        inks: ({
            foreground: Look.foreground,
            subtle: Look.subtle,
            actionText: Look.actionText,
            added: Look.added,
            removed: Look.removed,
            keyword: Look.codeKeyword,
            type: Look.codeType,
            string: Look.codeString,
            comment: Look.codeComment,
            number: Look.codeNumber,
            function: Look.codeFunction,
            property: Look.codeProperty,
            tag: Look.codeTag
        })
    }

    FingerScroll {
        xAxis.enabled: view.contentSize.width > view.width
        yAxis.enabled: view.contentSize.height > view.height
        enabled: xAxis.enabled || yAxis.enabled
        onMoved: (x, y) => view.origin = Qt.point(view.origin.x - x, view.origin.y - y)
    }
    MenuArea {
        id: editMenu

        EditMenu {
            editor: view
        }
    }
    Repeater {
        model: view.buttonRows
        delegate: Lazy {
            required property int id
            required property real rowTop
            readonly property int row: id

            y: rowTop - view.origin.y
            width: view.width
            height: view.style.buttonHeight
            sourceComponent: view.rowButton
        }
    }
    // One button follows the pointer, instead of one for each row that scrolls by.
    Lazy {
        x: view.pointedCell.x
        y: view.pointedCell.y
        width: view.pointedCell.width
        height: view.pointedCell.height
        active: view.pointedRow >= 0
        sourceComponent: ResponseButton {
            enabled: view.pointsAtButton
            focusPolicy: Qt.NoFocus
            Accessible.name: view.pointedTip
            onClicked: view.labelPressed(view.pointedRow)
        }

        Tip {
            text: view.pointedTip
        }
    }
    ThinScrollBar {
        objectName: "verticalBar"
        anchors.right: parent.right
        height: view.height
        orientation: Qt.Vertical
        size: view.height / view.contentSize.height
        position: view.origin.y / view.contentSize.height
        onPositionChanged: if (pressed) view.origin = Qt.point(view.origin.x, position * view.contentSize.height)
    }
    ThinScrollBar {
        objectName: "horizontalBar"
        anchors.bottom: parent.bottom
        x: Math.round(view.style.radius * 0.7)
        width: view.width - 2 * x
        orientation: Qt.Horizontal
        size: view.width / view.contentSize.width
        position: view.origin.x / view.contentSize.width
        onPositionChanged: if (pressed) view.origin = Qt.point(position * view.contentSize.width, view.origin.y)
    }
}
