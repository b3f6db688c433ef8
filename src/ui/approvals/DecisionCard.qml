pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Asks the user about one request of the agent: a command, a change of a file, or something else.
Box {
    id: card

    required property Workspace workspace
    /// It has been on the screen long enough for a key press to be meant for it.
    required property bool isSeen

    readonly property ShownApproval request: workspace.approvals.shown
    /// Taken once, so that this card can never answer a later request.
    property var token

    property string feedback
    property bool feedbackError: false

    /// The preview shows the end, or the details were open. Before that nothing is allowed that the user can't see.
    readonly property bool isRead: !request.mustBeRead || wasExpanded || showsEnd
    property bool wasExpanded: false
    readonly property bool showsEnd: (preview.item as CommandPreview)?.showsEnd
        ?? (preview.item as CodeReview)?.showsEnd ?? false

    readonly property bool besidePane: workspace.pane.isShown
    readonly property bool compactActions: besidePane || width < 540

    /// Something else stands where the user was reading.
    signal textMoved()

    function openDetails(suggesting: bool) {
        wasExpanded = true;
        details.active = true;
        const sheet = details.item as DecisionSheet;
        sheet.suggesting = suggesting;
        sheet.open();
    }

    function closeDetails() {
        (details.item as DecisionSheet)?.close();
    }

    function allowOnce() {
        if (isRead) {
            decide(true, UserDecisions.EditScope.once);
        } else {
            textMoved();
            openDetails(false);
        }
    }

    function decide(yes: bool, scope: int) {
        closeDetails();
        workspace.approvals.decisions.decide(token, yes, scope);
    }

    function allowCommands(scope: int) {
        closeDetails();
        workspace.approvals.decisions.allowCommands(token, scope);
    }

    function redirect() {
        if (!workspace.sending.redirect(token, feedback))
            feedbackError = true;
    }

    objectName: "decisionCard"
    implicitHeight: content.implicitHeight + 2 * Look.padding
    enabled: request.isShown
    radius: 22
    color: Look.sheet
    border.color: Look.faded(Look.accent, 0.38)
    Accessible.role: Accessible.Grouping
    Accessible.name: heading.title

    Component.onCompleted: {
        token = request.token;
        workspace.window.say(`${heading.title} ${request.title}`.trim());
    }

    Connections {
        target: card.request

        function onLeft() {
            card.closeDetails();
            options.close();
        }
    }
    ColumnLayout {
        id: content
        x: Look.padding
        y: Look.padding
        width: card.width - 2 * Look.padding
        spacing: 12

        DecisionHeading {
            id: heading
            kind: card.request.kind

            PlainText {
                objectName: "pendingCount"
                visible: card.request.pendingCount > 1
                text: `${card.request.pendingCount} pending`
                color: Look.subtle
                Accessible.role: Accessible.StaticText
                Accessible.name: text
            }
            Glyph {
                objectName: "expandDetails"
                iconName: "arrowExpand01"
                title: "Expand details"
                onClicked: card.openDetails(false)
            }
        }
        CutLabel {
            objectName: "requestTitle"
            Layout.fillWidth: true
            visible: card.request.title !== ""
            text: card.request.title
            color: Look.subtle

            Tip {
                text: card.request.title
            }
        }
        Lazy {
            id: preview
            Layout.fillWidth: true
            sourceComponent: card.request.kind === ShownApproval.Edit ? changePreview : commandPreview
        }
        CommandChoices {
            Layout.fillWidth: true
            visible: card.request.canGrantCommands
            enabled: card.isRead
            onChosen: scope => card.allowCommands(scope)
        }
        ProjectEditButton {
            visible: card.request.canRemember && card.compactActions
            onClicked: card.decide(true, UserDecisions.EditScope.project)
        }
        RowLayout {
            Layout.alignment: Qt.AlignRight
            spacing: card.besidePane ? 5 : 8

            ResponseButton {
                id: more
                objectName: "moreOptions"
                implicitHeight: 28
                horizontalPadding: 8
                tip: "More approval options"
                onClicked: options.open()

                contentItem: RowLayout {
                    spacing: 5

                    PlainText {
                        visible: !card.besidePane
                        text: "More"
                    }
                    Icon {
                        name: card.besidePane ? "moreHorizontal" : "arrowDown01"
                        size: card.besidePane ? 14 : 11
                    }
                }

                PopupMenu {
                    id: options

                    MenuRow {
                        objectName: "suggestFromMenu"
                        title: "Suggest changes…"
                        onTriggered: card.openDetails(true)
                    }
                    MenuGroup {
                        visible: card.request.canRemember

                        MenuDivider {}
                        MenuRow {
                            objectName: "allowChatEdits"
                            title: "Allow edits for this chat"
                            onTriggered: card.decide(true, UserDecisions.EditScope.chat)
                        }
                        MenuDivider {}
                        MenuNote {
                            title: "Commands still require approval."
                        }
                    }
                }
            }
            ProjectEditButton {
                visible: card.request.canRemember && !card.compactActions
                onClicked: card.decide(true, UserDecisions.EditScope.project)
            }
            OtherChoice {
                objectName: "deny"
                title: "Deny"
                implicitHeight: 30
                horizontalPadding: card.besidePane ? 10 : 14
                onClicked: card.decide(false, UserDecisions.EditScope.once)
            }
            PrimaryChoice {
                objectName: "allowOnce"
                title: card.isRead ? "Allow once" : "Read on"
                implicitHeight: 30
                horizontalPadding: card.besidePane ? 10 : 14
                isOnTop: card.isSeen && Popups.count === 0
                onClicked: card.allowOnce()
            }
        }
    }
    Component {
        id: changePreview

        CodeReview {
            implicitHeight: 84
            // Three rows fit, which is what a change of one line takes.
            padding: 3
            title: "Preview"
            text: card.request.details
            focusChange: true
        }
    }
    Component {
        id: commandPreview

        CommandPreview {
            text: card.request.details
        }
    }
    Lazy {
        id: details
        active: false
        sourceComponent: DecisionSheet {
            request: card.request
            feedback: card.feedback
            feedbackError: card.feedbackError
            isSeen: card.isSeen
            onFeedbackEdited: text => card.feedback = text
            onDecided: (yes, scope) => card.decide(yes, scope)
            onCommandsAllowed: scope => card.allowCommands(scope)
            onRedirected: card.redirect()
            onClosed: details.active = false
        }
    }
}
