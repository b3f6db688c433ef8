pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The first sources of the chat, and the way to all of them. The caller gives it a width.
Column {
    id: list

    required property Workspace workspace
    /// The opaque colour behind it.
    property color ground: Look.canvas

    readonly property Attachments attachments: workspace.attachments
    readonly property real rowWidth: width - leftPadding - rightPadding

    leftPadding: 20
    rightPadding: 20
    bottomPadding: 10
    Component.onCompleted: attachments.sources.watch(list)

    Divider {
        width: list.rowWidth
    }
    Item {
        width: list.rowWidth
        height: 37

        PlainText {
            anchors.verticalCenter: plus.verticalCenter
            text: "Sources"
            color: Look.subtle
            Accessible.role: Accessible.Heading
            Accessible.name: text
        }
        Glyph {
            id: plus
            objectName: "attachSources"
            anchors.right: parent.right
            y: 8
            title: "Attach sources"
            iconName: "plusSign"
            onClicked: list.attachments.imports.chooseSources()
        }
    }
    ResponseButton {
        objectName: "attachFirstSource"
        visible: rows.count === 0
        bottomPadding: 4
        bottomInset: 4
        title: "Attach a source"
        color: Look.subtle
        onClicked: list.attachments.imports.chooseSources()
    }
    Repeater {
        id: rows
        model: list.attachments.sources.first

        SourceButton {
            id: row

            required property int index
            required property var source

            objectName: "source " + title
            width: list.rowWidth
            height: 30
            item: source
            enabled: !item.isPending
            opacity: enabled ? 1 : Look.disabledOpacity
            onClicked: list.attachments.sources.openFirst(index)
            contentItem: Item {
                SourceIcon {
                    anchors.verticalCenter: parent.verticalCenter
                    item: row.item
                    size: 16
                    color: Look.actionText
                }
                FadingTitle {
                    anchors.fill: parent
                    anchors.leftMargin: 28
                    name: row.item.displayName
                    tip: ""
                    color: Look.actionText
                    ground: Qt.tint(list.ground, row.down ? Look.selected : row.hovered ? Look.hover : "transparent")
                }
            }
        }
    }
    ResponseButton {
        objectName: "viewAllSources"
        width: list.rowWidth
        height: 30
        visible: rows.count > 0
        enabled: list.attachments.sources.hasReady
        opacity: enabled ? 1 : Look.disabledOpacity
        title: "View all"
        onClicked: list.attachments.search.begin()
        contentItem: IconLabel {
            title: "View all"
            iconName: "link01"
            iconWidth: 16
            spacing: 12
            color: Look.subtle
        }
    }
}
