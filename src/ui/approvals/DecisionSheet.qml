pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The details of a request with the same decisions as its card, or with the editor for what to do instead.
Sheet {
    id: sheet

    required property ShownApproval request
    required property string feedback
    required property bool feedbackError
    required property bool isSeen
    property bool suggesting: false

    readonly property bool isOnTop: Popups.top === sheet

    signal feedbackEdited(text: string)
    /// With a value of UserDecisions.EditScope.
    signal decided(yes: bool, scope: int)
    /// With a value of UserDecisions.CommandScope.
    signal commandsAllowed(scope: int)
    signal redirected()

    title: heading.title
    width: Math.min(720, (parent?.Window.width ?? 0) - 2 * margins)
    height: Math.min(implicitHeight, (parent?.Window.height ?? 0) - 2 * margins)
    padding: 20

    contentItem: ColumnLayout {
        spacing: 14

        DecisionHeading {
            id: heading
            spacing: 9
            kind: sheet.request.kind
            title: sheet.suggesting ? "Suggest changes" : question

            Glyph {
                objectName: "closeDetails"
                iconName: "cancel01"
                title: "Close details"
                onClicked: sheet.close()
            }
        }
        CutLabel {
            Layout.fillWidth: true
            visible: sheet.request.title !== ""
            text: sheet.request.title
            maximumLineCount: 3
            color: Look.subtle

            Tip {
                text: sheet.request.title
            }
        }
        CodeReview {
            id: review
            objectName: "details"
            Layout.fillWidth: true
            Layout.fillHeight: true
            implicitHeight: Math.max(Math.min(contentHeight + 6, sheet.suggesting ? 180 : 360), 82)
            focus: true
            title: "Details"
            text: sheet.request.details
            fileKind: sheet.request.kind === ShownApproval.Edit ? FileKind.Tracked : FileKind.Preview
        }
        Lazy {
            Layout.fillWidth: true
            active: sheet.suggesting
            visible: active
            sourceComponent: FeedbackEditor {
                feedback: sheet.feedback
                wasRefused: sheet.feedbackError
                isOnTop: sheet.isOnTop
                onEdited: text => sheet.feedbackEdited(text)
                onSent: sheet.redirected()
                onWentBack: {
                    review.forceActiveFocus();
                    sheet.suggesting = false;
                }
            }
        }
        CommandChoices {
            Layout.fillWidth: true
            visible: !sheet.suggesting && sheet.request.canGrantCommands
            onChosen: scope => sheet.commandsAllowed(scope)
        }
        RowLayout {
            visible: !sheet.suggesting
            spacing: 10

            OtherChoice {
                objectName: "suggestChanges"
                title: "Suggest changes…"
                onClicked: sheet.suggesting = true
            }
            Item {
                Layout.fillWidth: true
            }
            ProjectEditButton {
                visible: sheet.request.canRemember
                onClicked: sheet.decided(true, UserDecisions.EditScope.project)
            }
            OtherChoice {
                objectName: "denyInDetails"
                title: "Deny"
                onClicked: sheet.decided(false, UserDecisions.EditScope.once)
            }
            PrimaryChoice {
                objectName: "allowInDetails"
                title: "Allow once"
                isOnTop: sheet.isOnTop && sheet.isSeen
                onClicked: sheet.decided(true, UserDecisions.EditScope.once)
            }
        }
    }
}
