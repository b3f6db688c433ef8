import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The round button of a composer, which sends, stops or leads to the running chat.
ResponseButton {
    id: button

    /// A ComposerAction.
    required property int composerAction
    property bool steers: false

    readonly property bool cancels: composerAction === ComposerActionEnum.ComposerAction.cancelPending
    readonly property bool stops: composerAction === ComposerActionEnum.ComposerAction.stop
    readonly property bool showsRun: composerAction === ComposerActionEnum.ComposerAction.showRun
    readonly property bool sends: !cancels && !stops && !showsRun

    component Face: Item {
        required property bool isShown

        anchors.fill: parent
        visible: opacity > 0
        opacity: isShown ? 1 : 0

        Behavior on opacity {
            Ease {
                duration: Look.fadeTime
            }
        }
    }

    objectName: "mainButton"
    implicitWidth: 28
    implicitHeight: 28
    radius: 14
    fill: Look.primaryButton
    enabled: composerAction !== ComposerActionEnum.ComposerAction.disabledSend
    // Only the disc fades: through a faded arrow it would shine blue.
    background.opacity: enabled ? 1 : 0.58
    title: cancels ? "Cancel pending send" : stops ? "Stop" : showsRun ? "Go to running chat" : "Send"
    tip: {
        if (sends)
            return steers ? "Interrupt and send this message (Return)" : "Send (Return)";
        return stops ? `Stop (${CommandKeys.stop})` : title;
    }
    // "Send" and "Go to running chat" both turn into "Stop".
    onClicked: SecondPresses.noteChange()
    containmentMask: QtObject {
        function contains(at: point): bool {
            return Math.hypot(at.x - button.radius, at.y - button.radius) <= button.radius;
        }
    }
    contentItem: Item {
        Face {
            isShown: button.sends

            Icon {
                anchors.centerIn: parent
                name: "arrowUp02"
                size: 16
                color: Look.ink
            }
        }
        Face {
            isShown: button.cancels

            Spinner {
                anchors.centerIn: parent
                color: Look.ink
            }
        }
        Face {
            isShown: button.stops

            Box {
                anchors.centerIn: parent
                anchors.alignWhenCentered: false
                width: 11
                height: 11
                radius: 2
                color: Look.ink
            }
        }
        Face {
            isShown: button.showsRun

            Icon {
                anchors.centerIn: parent
                name: "arrowUpRight01"
                size: 16
                color: Look.ink
            }
        }
    }
}
