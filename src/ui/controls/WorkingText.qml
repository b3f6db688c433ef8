import QtQuick
import QtQuick.Window
import Brindlark.Ui

/// Says what is being worked on, in letters that shimmer.
ShimmeringText {
    id: label

    font: Look.controlFont
    dark: Look.foreground
    light: Look.subtle
    shimmering: !Motion.reduced
    Accessible.role: Accessible.StaticText
    Accessible.name: title

    FrameAnimation {
        property real sinceDrawn: 0

        running: label.visible && label.shimmering && label.Window.visibility !== Window.Hidden
        onTriggered: {
            sinceDrawn += frameTime;
            // A fast screen asks more often than the eye needs.
            if (sinceDrawn < 0.016)
                return;
            sinceDrawn = 0;
            label.update();
        }
    }
}
