pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The place of the card for what a tool asks, with the gap below it. Without a card it takes no room.
Item {
    id: place

    required property Workspace workspace

    /// The card waits out of sight while it needs more than this height.
    property real room: Infinity
    property Item card

    // Not its height: Qt 6.4 stops hearing of that once a new card lies at the address of a former one.
    implicitHeight: card ? card.implicitHeight + Look.gap : 0
    visible: card !== null && implicitHeight <= room
    onVisibleChanged: if (visible) guard.noteNewCard()

    // Each prompt is an object of its own, and so gets a fresh card.
    Repeater {
        model: place.workspace.turn.inBackground ? null : place.workspace.tools.prompts.toolPrompt
        delegate: QuestionView {
            required property ToolPrompt modelData

            width: place.width
            prompt: modelData
        }
        onItemAdded: (index, item) => {
            place.card = item;
            const prompt = (item as QuestionView).prompt;
            place.workspace.window.say(`${prompt.title} ${prompt.detail}`);
        }
        onItemRemoved: (index, item) => {
            if (item.activeFocus)
                place.workspace.composer.requestFocus();
            place.card = null;
            guard.start();
        }
    }
    CardGuard {
        id: guard
        anchors.fill: parent
    }
}
