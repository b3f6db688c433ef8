pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// The strip beside the transcript with one mark for each prompt. Tab reaches one mark, the arrow keys the others.
Item {
    id: strip

    /// A model of PromptMark.
    required property var prompts
    /// The index of the prompt that the reader has reached.
    required property int active

    readonly property int count: track.count
    readonly property real pitch: Math.min(Math.max((height - 56) / Math.max(count, 1), 5), 10)
    /// The marks stand still under the pointer and the keyboard.
    readonly property bool isInUse: pointer.hovered || track.activeFocus
    /// The mark under the pointer, or that which the keyboard is on.
    property PromptMarkButton previewed: null

    signal jumpRequested(line: var)

    objectName: "jumpStrip"
    width: 18
    visible: count >= 2
    onActiveChanged: following.restart()
    onIsInUseChanged: following.restart()
    onHeightChanged: following.restart()
    Component.onCompleted: following.restart()

    // After the track has taken its new size, and not in each frame of a fast scroll: it would move every mark.
    Timer {
        id: following
        interval: 50
        onTriggered: {
            if (strip.isInUse || strip.active < 0)
                return;
            track.reveal(strip.active);
            track.currentIndex = strip.active;
        }
    }
    ListView {
        id: track

        // positionViewAtIndex() would make all marks anew for each one that comes into view.
        function reveal(mark: int) {
            const top = originY + mark * strip.pitch;
            contentY = Math.min(Math.max(contentY, top + strip.pitch - height), top);
        }

        objectName: "promptMarks"
        y: Math.round((parent.height - height) / 2)
        width: parent.width
        height: Math.min(strip.pitch * count, Math.max(strip.height - 56, 20))
        clip: true
        interactive: false
        keyNavigationEnabled: true
        highlightMoveDuration: 0
        cacheBuffer: 0
        model: strip.prompts
        delegate: PromptMarkButton {
            id: mark

            required property int index
            required property var model

            height: strip.pitch
            preview: model.preview
            title: "Jump to " + model.label
            isActive: index === strip.active
            isExpanded: pointer.hovered
            activeFocusOnTab: ListView.isCurrentItem || activeFocus
            onIsPointedAtChanged: {
                if (isPointedAt)
                    strip.previewed = mark;
                else if (strip.previewed === mark)
                    strip.previewed = null;
            }
            onClicked: strip.jumpRequested(model.id)
        }
        Accessible.role: Accessible.List
        Accessible.name: "Prompts"

        Connections {
            target: strip.prompts

            function onModelReset() {
                following.restart();
            }
        }
        HoverHandler {
            id: pointer
        }
        WheelScroll {
            view: track
        }
    }
    PromptPreview {
        x: 22
        anchors.verticalCenter: track.verticalCenter
        mark: strip.previewed
    }
}
