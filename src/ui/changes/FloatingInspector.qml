pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The side pane over the chat, while the right pane is shown. A click beside it closes it.
Item {
    id: cover

    required property Workspace workspace

    readonly property bool isOpen: workspace.pane.changesOpen && workspace.pane.isShown

    visible: opacity > 0
    opacity: isOpen ? 1 : 0
    enabled: isOpen

    Behavior on opacity {
        Ease {
            duration: Look.fadeTime
        }
    }

    MouseArea {
        anchors.fill: parent
        onClicked: cover.workspace.pane.changesOpen = false
    }
    Lazy {
        x: cover.width - width - 10
        y: 50
        scale: 0.96 + 0.04 * cover.opacity
        transformOrigin: Item.TopRight
        active: cover.opacity > 0
        sourceComponent: Inspector {
            workspace: cover.workspace
            Accessible.role: Accessible.Dialog

            Shadow {
                radius: 18
                blur: 15
                offset: 6
                strength: 0.1
            }
        }
    }
}
