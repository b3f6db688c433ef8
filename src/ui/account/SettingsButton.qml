import QtQuick
import Brindlark.Ui

/// A button of the settings sheet.
ResponseButton {
    font: Look.sidebarFont
    radius: 9
    opacity: enabled ? 1 : Look.disabledOpacity
    // Its label is in line with the texts around it, and its highlight stands out.
    leftInset: -6
    rightInset: -6
    topInset: -4
    bottomInset: -4
}
