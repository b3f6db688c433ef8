import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// A paragraph of a page of the settings sheet.
PlainText {
    Layout.fillWidth: true
    font: Look.sidebarFont
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
