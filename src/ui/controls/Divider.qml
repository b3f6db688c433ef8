import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// A hairline, which fills the width of a layout, or its height.
Box {
    property bool vertical: false

    implicitWidth: 1
    implicitHeight: 1
    color: Look.hairline
    Layout.fillWidth: !vertical
    Layout.fillHeight: vertical
}
