pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Two icons on a track, for the general chat and for the chats of projects.
Box {
    id: track

    /// A WindowState.Mode. Follows the caller's value only: `chosen` asks for another.
    required property int mode

    signal chosen(mode: int)

    component Segment: BaseButton {
        id: segment

        required property int mode
        required property string iconName
        required property int iconSize
        readonly property bool isChosen: mode === track.mode
        /// From 0 to 1 as it is chosen.
        property real light: isChosen ? 1 : 0

        objectName: "mode " + title
        width: 35
        height: 28
        radius: track.radius
        tip: title
        Accessible.selected: isChosen
        onClicked: track.chosen(mode)
        background: Box {
            radius: segment.radius
            color: Look.canvas
            opacity: segment.light
        }
        contentItem: Item {
            Icon {
                anchors.centerIn: parent
                name: segment.iconName
                size: segment.iconSize
                color: segment.isChosen ? Look.foreground : Look.subtle
            }
        }

        Behavior on light {
            Ease {
                duration: Look.fadeTime
            }
        }
    }

    objectName: "modeSwitch"
    implicitWidth: 70
    implicitHeight: 28
    radius: 7
    color: Look.selected
    Accessible.role: Accessible.Grouping
    Accessible.name: "Mode"

    Row {
        Segment {
            mode: WindowState.Mode.chat
            title: "Chat"
            iconName: "roundedChat"
            iconSize: 18
        }
        Segment {
            mode: WindowState.Mode.code
            title: "Code"
            iconName: "sourceCode"
            iconSize: 20
        }
    }
    Box {
        anchors.fill: parent
        radius: track.radius
        color: "transparent"
        border.color: Look.hairline
    }
}
