pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The place of the side pane beside the chat, while the right pane is hidden. It is as wide as the room that it takes.
Item {
    id: place

    required property Workspace workspace

    readonly property bool isWanted: workspace.pane.inspectorVisible && !workspace.pane.isShown
    /// From 0 to 1 as it slides in.
    property real share: isWanted ? 1 : 0

    width: Math.round(308 * share)
    opacity: share
    enabled: isWanted

    // It makes way for the right pane at once.
    Behavior on share {
        enabled: !place.workspace.pane.isShown

        Ease {}
    }

    Lazy {
        y: 4
        active: place.share > 0 && !place.workspace.pane.isShown
        sourceComponent: Inspector {
            workspace: place.workspace
        }
    }
}
