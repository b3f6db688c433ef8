pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The path and the actions of a file. Where they don't fit, its name and a menu.
RowLayout {
    id: header

    required property WebTab tab
    required property ShownDocument document

    readonly property string sourceName: document.nameOf(document.bundleEntry)
    readonly property string wrapTitle: document.wrapped ? "Turn off line wrapping" : "Wrap lines"

    signal asked()
    signal previewRequested()

    function openSource() {
        tab.visit(TabPane.Kind.document, document.bundleEntry);
    }

    function toggleWrapping() {
        document.wrapped = !document.wrapped;
    }

    spacing: 10

    FileHistoryButtons {
        tab: header.tab
    }
    FirstThatFits {
        id: room
        Layout.fillWidth: true

        RowLayout {
            objectName: "wideHeader"
            width: room.width
            spacing: 10

            ProjectPath {
                Layout.fillWidth: true
                item: header.document
            }
            PreviewButton {}
            ResponseButton {
                objectName: "openProjectSource"
                implicitHeight: 26
                horizontalPadding: 6
                visible: header.document.bundleEntry !== ""
                iconName: "sourceCode"
                title: header.sourceName
                tip: "Open project source"
                onClicked: header.openSource()
            }
            FormatSwitch {}
            ResponseButton {
                objectName: "askAboutFile"
                implicitHeight: 26
                horizontalPadding: 5
                enabled: header.document.isShown
                opacity: header.document.isShown ? 1 : Look.disabledOpacity
                iconName: "mousePointerClick"
                title: "Ask Brindlark"
                tip: "Attach the project path and any selected text to your draft"
                onClicked: header.asked()
            }
            Glyph {
                objectName: "enclosingFolder"
                iconName: "folder01"
                title: "Show enclosing folder"
                onClicked: header.document.showParent()
            }
            Glyph {
                objectName: "wrapLines"
                radius: 7
                fill: header.document.wrapped ? Look.selected : "transparent"
                iconName: "textWrap"
                title: header.wrapTitle
                onClicked: header.toggleWrapping()
            }
        }
        Item {
            implicitWidth: room.width
            implicitHeight: 26

            ResponseButton {
                objectName: "documentName"
                width: Math.min(implicitWidth, actions.x - Look.gap)
                height: 26
                horizontalPadding: 3
                elide: Text.ElideMiddle
                title: header.document.name
                tip: `Show enclosing folder for ${header.document.path}`
                onClicked: header.document.showParent()
            }
            Row {
                id: actions
                anchors.right: parent.right
                spacing: Look.gap

                PreviewButton {}
                FormatSwitch {}
                FileActions {}
            }
        }
    }

    component PreviewButton: Glyph {
        objectName: "previewPage"
        visible: header.document.canPreview
        enabled: header.document.isShown
        opacity: header.document.isShown ? 1 : Look.disabledOpacity
        iconName: "play"
        title: "Preview page"
        onClicked: header.previewRequested()
    }

    component FormatSwitch: ResponseButton {
        objectName: "formatSwitch"
        implicitWidth: 82
        implicitHeight: 26
        visible: header.document.hasTwoForms
        radius: 7
        fill: down ? Look.selected : hovered ? Look.bubble : Look.sheet
        color: header.document.isFormatted ? Look.actionText : Look.subtle
        title: header.document.isFormatted ? "Formatted" : "Original"
        tip: header.document.isFormatted ? "Show original file" : "Format for reading"
        onClicked: header.document.switchForm()
    }

    component FileActions: Glyph {
        id: more
        objectName: "fileActions"
        iconName: "moreHorizontal"
        title: "File actions"
        Accessible.role: Accessible.ButtonMenu
        onClicked: menu.openBelow(more)

        MenuArea {
            id: menu

            PopupMenu {
                MenuRow {
                    objectName: "askFromMenu"
                    enabled: header.document.isShown
                    title: "Ask Brindlark"
                    onTriggered: header.asked()
                }
                MenuRow {
                    visible: header.document.bundleEntry !== ""
                    title: `Open ${header.sourceName}`
                    onTriggered: header.openSource()
                }
                MenuRow {
                    title: "Show enclosing folder"
                    onTriggered: header.document.showParent()
                }
                MenuRow {
                    title: header.wrapTitle
                    onTriggered: header.toggleWrapping()
                }
            }
        }
    }
}
