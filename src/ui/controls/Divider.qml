import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// A hairline, which fills the width of a layout, or its height.
Item {
    id: divider

    property bool vertical: false

    /// In whole pixels of the device, or at a scale of 1.5 some lines would be twice as thick as others.
    readonly property real thickness: Math.max(Math.floor(Screen.devicePixelRatio), 1) / Screen.devicePixelRatio

    implicitWidth: 1
    implicitHeight: 1
    Layout.fillWidth: !vertical
    Layout.fillHeight: vertical

    Box {
        width: divider.width > 1 ? divider.width : divider.thickness
        height: divider.height > 1 ? divider.height : divider.thickness
        color: Look.hairline
    }
}
