import QtQuick
import Brindlark.Ui

/// One line that fades out at its end when it does not fit. The tooltip has all of it.
FadingText {
    id: title

    property alias name: title.text

    font: Look.controlFont
    color: Look.foreground

    Tip {
        text: title.text
    }
}
