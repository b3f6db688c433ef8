import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// A paragraph in the column of a sheet.
PlainText {
    Layout.fillWidth: true
    lineHeight: 1.15
    Accessible.role: Accessible.StaticText
    Accessible.name: text
}
