pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The sheet that shows one source exactly as the model gets it. The arrow keys lead to the others.
Sheet {
    id: sheet

    required property SourceReview review

    /// A ShownSource.
    readonly property var source: review.shown
    readonly property bool hasPicture: picture.isValid
    /// In place of the picture. It stays from one source to the next.
    property bool showText: false
    readonly property bool showsPicture: hasPicture && !showText

    title: "Review attachment"
    width: 720
    height: 510
    padding: 18
    onSourceChanged: scroller.contentY = 0
    onClosed: review.close()

    Item {
        id: arrows

        Keys.onLeftPressed: event => step(event, -1)
        Keys.onRightPressed: event => step(event, 1)

        function step(event: KeyEvent, distance: int) {
            event.accepted = !(event.modifiers & ~Qt.KeypadModifier);
            if (event.accepted)
                sheet.review.step(distance);
        }
    }
    ColumnLayout {
        anchors.fill: parent
        spacing: 14
        focus: true
        Keys.forwardTo: [arrows]

        RowLayout {
            spacing: Look.gap

            RowLayout {
                visible: sheet.review.count > 1
                spacing: Look.gap

                StepButton {
                    objectName: "previousAttachment"
                    enabled: sheet.review.index > 0
                    title: "Previous attachment"
                    iconName: "arrowLeft01"
                    onClicked: sheet.review.step(-1)
                }
                TabularText {
                    objectName: "reviewCounter"
                    text: `${sheet.review.index + 1} of ${sheet.review.count}`
                    color: Look.subtle
                    Accessible.role: Accessible.StaticText
                    Accessible.name: text
                }
                StepButton {
                    objectName: "nextAttachment"
                    enabled: sheet.review.index + 1 < sheet.review.count
                    title: "Next attachment"
                    iconName: "arrowRight01"
                    onClicked: sheet.review.step(1)
                }
                Divider {
                    vertical: true
                    Layout.maximumHeight: 18
                }
            }
            Line {
                objectName: "reviewTitle"
                Layout.rightMargin: Look.gap
                text: sheet.source.name
                color: Look.foreground
                font: Look.weighted(Look.controlFont, Font.Medium)

                Tip {
                    text: sheet.source.name
                }
            }
            PushButton {
                objectName: "reviewDone"
                title: "Done"
                onClicked: sheet.close()
            }
        }
        Box {
            Layout.fillWidth: true
            Layout.fillHeight: true
            radius: 12
            color: Look.hover

            Thumbnail {
                id: picture
                objectName: "reviewPicture"
                anchors.fill: parent
                visible: sheet.showsPicture
                png: sheet.source.thumbnail
                crops: false
                radius: 12
                Accessible.role: Accessible.Graphic
                Accessible.name: sheet.source.name
            }
            ScrollArea {
                id: scroller
                anchors.fill: parent
                visible: !sheet.showsPicture
                contentHeight: words.height

                SelectableText {
                    id: words
                    objectName: "reviewText"
                    width: scroller.width
                    padding: Look.padding
                    text: sheet.source.text
                    font: Look.messageFont
                    lineSpacing: 6
                    Keys.forwardTo: [arrows]
                }
            }
        }
        RowLayout {
            Layout.minimumHeight: 26
            Layout.maximumHeight: 26
            spacing: 12

            Segments {
                Layout.preferredHeight: 26
                visible: sheet.hasPicture
                title: "View attachment"
                titles: ["Image", "Extracted text"]
                currentIndex: sheet.showText ? 1 : 0
                onChosen: index => sheet.showText = index === 1
            }
            Line {
                objectName: "reviewNote"
                text: sheet.hasPicture ? "DeepSeek receives the filename and extracted text."
                    : sheet.source.element ? "Selected element · " + sheet.source.element.page : "Attached text"
            }
            PushButton {
                objectName: "reviewRemove"
                Layout.preferredHeight: 26
                visible: sheet.review.isOfDraft
                title: "Remove"
                tip: "Remove this attachment from your draft"
                onClicked: sheet.review.removeShown()
            }
        }
    }

    component StepButton: Glyph {
        opacity: enabled ? 1 : 0.3
    }
    component Line: PlainText {
        Layout.fillWidth: true
        color: Look.subtle
        wrapMode: Text.NoWrap
        maximumLineCount: 1
        elide: Text.ElideMiddle
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
}
