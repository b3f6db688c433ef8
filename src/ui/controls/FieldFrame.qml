import QtQuick
import Brindlark.Ui

/// The border of a text field.
Box {
    property bool hasFocus: false

    radius: 7
    color: Look.canvas
    border.color: hasFocus ? Look.accent : Look.edge
}
