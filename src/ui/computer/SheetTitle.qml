import QtQuick
import Brindlark.Ui

/// The heading in the column of a sheet.
SheetText {
    font: Qt.font({family: Look.family, pixelSize: 17, weight: Font.Bold})
    lineHeight: 1
    Accessible.role: Accessible.Heading
}
