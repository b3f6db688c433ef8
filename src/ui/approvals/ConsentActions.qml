pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What a tool wants to do, with the files it concerns, and the buttons for yes and no.
Column {
    id: consent

    required property ToolPrompt prompt

    readonly property bool isReview: prompt.kind === ToolPrompt.FileReview
    readonly property int fileCount: prompt.files.length

    /// The end of the detail is in sight, or the card was enlarged. Before that nothing is confirmed.
    readonly property bool isRead: isEnlarged || detailArea.contentY + detailArea.height > detailArea.contentHeight - 1
    property bool isEnlarged: false

    function confirm() {
        if (!isRead) {
            guard.noteNewCard();
            SecondPresses.noteChange();
            isEnlarged = true;
        } else if (!guard.isCardUnseen) {
            prompt.approve();
        }
    }

    spacing: 12

    ScrollArea {
        id: detailArea
        objectName: "detailArea"

        width: consent.width
        height: Math.min(contentHeight, consent.isEnlarged ? 240 : consent.isReview ? 80 : 165)
        contentHeight: detail.height

        SelectableText {
            id: detail
            objectName: "detail"
            // Clear of the scroll bar.
            width: consent.width - Look.gap
            text: consent.prompt.detail
            lineSpacing: 3
        }
    }
    Disclosure {
        width: consent.width
        visible: consent.fileCount > 0
        title: consent.fileCount === 1 ? "Review 1 file" : `Review ${consent.fileCount} files`
        color: Look.subtle

        RowList {
            objectName: "files"
            width: consent.width
            height: Math.min(24 * consent.fileCount, 100)
            spacing: 5
            model: consent.prompt.files
            delegate: SelectableText {
                required property string modelData

                width: consent.width - Look.gap
                text: modelData
                color: Look.subtle
            }
        }
    }
    Row {
        anchors.right: parent.right
        spacing: Look.gap

        PillButton {
            objectName: "refuse"
            title: consent.isReview ? "Cancel" : "Deny"
            fill: Look.hover
            onClicked: consent.prompt.decline()
        }
        PillButton {
            objectName: "confirm"
            title: !consent.isRead ? "Read on" : consent.isReview ? consent.prompt.action : "Allow once"
            prominent: true
            font: Look.controlFont
            onClicked: consent.confirm()

            CardGuard {
                id: guard
                anchors.fill: parent
            }
        }
    }
}
