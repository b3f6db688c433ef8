import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Lies exactly over the page while the user picks an element. It lets nothing but the wheel through.
MouseArea {
    id: surface

    required property ElementPicker picker

    function fractionOf(x: real, y: real): point {
        return Qt.point(x / width, y / height);
    }

    objectName: "previewPicker"
    acceptedButtons: Qt.AllButtons
    hoverEnabled: true
    cursorShape: Qt.CrossCursor
    Accessible.role: Accessible.Pane
    Accessible.name: "Choose an element in the preview. Escape cancels."

    Component.onCompleted: forceActiveFocus()
    Keys.onEscapePressed: picker.cancel()
    onEntered: picker.hover(fractionOf(mouseX, mouseY))
    onPositionChanged: mouse => {
        if (containsMouse)
            picker.hover(fractionOf(mouse.x, mouse.y));
    }
    onExited: picker.leave()
    onWheel: wheel => {
        picker.leave();
        wheel.accepted = false;
    }
    onClicked: mouse => {
        if (mouse.button === Qt.LeftButton)
            picker.pick(fractionOf(mouse.x, mouse.y));
    }

    Box {
        id: highlight

        readonly property rect target: surface.picker.targetRect

        // The element with 4 pixels around it, as far as it is in sight.
        objectName: "pickerHighlight"
        x: Math.max(Math.round(target.left * surface.width) - 4, 1)
        y: Math.max(Math.round(target.top * surface.height) - 4, 1)
        width: Math.min(Math.round(target.right * surface.width) + 4, surface.width - 1) - x
        height: Math.min(Math.round(target.bottom * surface.height) + 4, surface.height - 1) - y
        visible: surface.picker.targetTag !== "" && width > 0 && height > 0
        radius: 5
        color: Look.faded(Look.accent, 0.16)
        border.width: 2
        border.color: Look.accent
    }
    Box {
        x: Math.max(Math.min(highlight.x, surface.width - width), 0)
        y: highlight.y > 28 ? highlight.y - 26 : highlight.y + 4
        width: Math.ceil(tag.implicitWidth) + 16
        height: 22
        visible: highlight.visible
        radius: 6
        color: Look.accent

        PlainText {
            id: tag

            x: 8
            anchors.verticalCenter: parent.verticalCenter
            text: surface.picker.targetTag
            color: Look.ink
            font: Qt.font({family: Look.codeFont.family, pixelSize: 12, weight: Font.Medium})
        }
    }
    Box {
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.bottom: parent.bottom
        anchors.bottomMargin: 16
        width: Math.ceil(hint.implicitWidth) + 2 * 15
        height: Math.ceil(hint.implicitHeight) + 2 * 9
        radius: height / 2
        color: Look.sheet
        border.color: Look.faded(Look.accent, 0.35)

        Shadow {
            radius: parent.height / 2
            blur: 9
            offset: 3
            strength: 0.22
        }
        PlainText {
            id: hint

            anchors.centerIn: parent
            text: "Click an element to attach it   ·   Esc to cancel"
        }
    }
}
