import QtQuick
import Brindlark.Ui

/// One line of text that fades out and in again when it changes.
Item {
    id: label

    required property string value
    property color color
    property string former
    property string current
    /// Runs from 0 to 1 after a change.
    property real progress: 1

    function opacityAt(share: real): real {
        return Math.max((share - 0.4) / 0.6, 0);
    }

    implicitWidth: Math.ceil(incoming.implicitWidth)
    implicitHeight: Math.ceil(incoming.implicitHeight)
    onValueChanged: {
        former = current;
        current = value;
        if (former !== "" && visible)
            change.restart();
    }

    NumberAnimation {
        id: change
        target: label
        property: "progress"
        from: 0
        to: 1
        duration: Look.time(160)
        easing.type: Easing.InOutQuad
    }
    PlainText {
        text: label.former
        color: label.color
        opacity: label.opacityAt(1 - label.progress)
    }
    PlainText {
        id: incoming
        text: label.value
        color: label.color
        opacity: label.opacityAt(label.progress)
    }
}
