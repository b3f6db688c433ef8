pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// A row of the changes: a file or the heading of a section, with the button that stages or unstages it.
Item {
    id: row

    required property string title
    required property bool isHeading
    required property bool staged
    required property bool conflict
    required property string note
    required property bool canMove
    property bool isCurrent: false

    readonly property string verb: staged ? "Unstage" : "Stage"
    // Tab stops at one file, and the arrow keys lead to the others.
    readonly property int tabPolicy: isCurrent ? Qt.TabFocus : Qt.NoFocus

    signal chosen()
    signal moveRequested()
    signal tabbedTo()

    function takeFocus() {
        file.forceActiveFocus(Qt.TabFocusReason);
    }

    implicitHeight: 28

    Box {
        anchors.fill: parent
        visible: row.isCurrent
        radius: 8
        color: Look.selected
    }
    ResponseButton {
        id: file
        objectName: (row.staged ? "staged " : "changed ") + row.title
        width: move.x - 3
        height: row.height
        visible: !row.isHeading
        leftPadding: 6
        title: row.title
        tip: row.note === "" ? row.title : `${row.title}\n${row.note}`
        focusPolicy: row.tabPolicy
        Accessible.selected: row.isCurrent
        Accessible.description: row.note || (row.conflict ? "Conflict" : row.staged ? "Staged" : "Not staged")
        onClicked: row.chosen()
        onVisualFocusChanged: if (visualFocus) row.tabbedTo()

        contentItem: Item {
            Icon {
                y: 7
                name: row.conflict ? "alert02" : "file01"
                color: row.conflict ? Look.orange : Look.subtle
            }
            PlainText {
                x: 20
                width: parent.width - x
                height: parent.height
                text: row.title
                wrapMode: Text.NoWrap
                elide: Text.ElideMiddle
                verticalAlignment: Text.AlignVCenter
            }
        }
    }
    Glyph {
        id: move
        objectName: title
        x: row.width - width
        y: 1
        visible: !row.isHeading
        enabled: row.canMove
        opacity: enabled ? 1 : Look.disabledOpacity
        focusPolicy: row.tabPolicy
        size: 12
        iconName: row.staged ? "minusSign" : "plusSign"
        title: `${row.verb} ${row.title}`
        tip: row.canMove ? title : row.note
        onClicked: row.moveRequested()
        onVisualFocusChanged: if (visualFocus) row.tabbedTo()
    }
    Lazy {
        anchors.fill: parent
        active: row.isHeading
        sourceComponent: Item {
            IconLabel {
                objectName: title
                x: 6
                width: moveAll.x - x
                height: parent.height
                title: row.title
                color: Look.subtle
                Accessible.role: Accessible.Heading
                Accessible.name: title
            }
            ResponseButton {
                id: moveAll
                objectName: title
                x: parent.width - width
                y: 2
                height: parent.height - 4
                horizontalPadding: 6
                enabled: row.canMove
                opacity: enabled ? 1 : Look.disabledOpacity
                title: row.verb + " all"
                onClicked: row.moveRequested()
                onVisualFocusChanged: if (visualFocus) row.tabbedTo()

                DimsLate on opacity {}
            }
        }
    }
}
