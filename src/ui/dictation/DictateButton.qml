import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The microphone of a composer. It never stays open where the user can't see that.
Glyph {
    id: button

    required property Dictation dictation
    required property Draft draft

    readonly property bool listening: dictation.target === draft

    function stop() {
        if (listening)
            dictation.stop();
    }

    objectName: "dictateButton"
    implicitWidth: 28
    implicitHeight: 28
    radius: 14
    size: 16
    iconName: listening ? "audioWaveform" : "mic01"
    color: listening ? Look.pink : Look.actionText
    title: listening ? "Stop dictation" : "Dictate on this computer"
    onClicked: dictation.toggle(draft)
    Component.onDestruction: stop()

    Sight {
        onIsOnScreenChanged: if (!isOnScreen) button.stop()
    }
}
