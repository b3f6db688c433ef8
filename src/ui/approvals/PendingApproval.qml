pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The place of the approval card. Each request gets a fresh card, and without one the place takes no room.
Item {
    id: place

    required property Workspace workspace

    readonly property ShownApproval shown: workspace.approvals.shown

    function showFreshCard() {
        guard.noteNewCard();
        card.active = false;
        card.active = true;
        fadeOut.stop();
        fadeIn.restart();
    }

    /// A click may be meant for what was in the card's new place.
    function noteMove() {
        if (shown.isShown)
            guard.noteNewCard();
    }

    implicitHeight: shown.isShown ? card.height : 0
    visible: card.active

    Behavior on implicitHeight {
        Ease {}
    }

    Component.onCompleted: if (shown.isShown) showFreshCard()

    Connections {
        target: place.shown

        function onArrived() {
            place.showFreshCard();
        }

        function onLeft() {
            guard.start();
            fadeIn.stop();
            fadeOut.restart();
        }
    }
    Lazy {
        id: card
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.bottom: parent.bottom
        width: Math.min(place.width, 738)
        active: false
        sourceComponent: DecisionCard {
            workspace: place.workspace
            isSeen: !guard.isCardUnseen
            onTextMoved: guard.noteNewCard()
        }
    }
    CardGuard {
        id: guard
        anchors.fill: card
    }
    // A press that comes too early for the next card must not send the draft either.
    Shortcut {
        sequences: ["Ctrl+Return", "Ctrl+Enter"]
        enabled: guard.isCardUnseen || (guard.isGuarding && !place.shown.isShown)
    }
    Ease {
        id: fadeIn
        target: card
        property: "opacity"
        from: 0
        to: 1
    }
    Ease {
        id: fadeOut
        target: card
        property: "opacity"
        to: 0
        onFinished: card.active = place.shown.isShown
    }
}
