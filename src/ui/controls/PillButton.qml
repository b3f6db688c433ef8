import QtQuick
import Brindlark.Ui

/// A standard button whose label lies on a capsule.
ResponseButton {
    /// The one that the user is expected to press.
    property bool prominent: false

    implicitHeight: 30
    horizontalPadding: 12
    radius: height / 2
    fill: prominent ? Look.primaryButton : Look.sheet
    color: prominent ? Look.buttonLabel : Look.foreground
    font: Look.weighted(Look.controlFont, prominent ? Font.Medium : Font.Normal)
}
