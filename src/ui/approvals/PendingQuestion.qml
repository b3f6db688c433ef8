pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The place of the card for what a tool asks, with the gap below it. Without a card it takes no room.
Item {
    id: place

    required property Workspace workspace

    property Item card

    implicitHeight: card ? card.height + Look.gap : 0
    visible: card !== null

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
            guard.noteNewCard();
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
