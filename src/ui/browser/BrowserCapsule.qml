import QtQuick
import Brindlark.Ui

/// The ground of each group of the page's toolbar.
Rectangle {
    implicitHeight: 34
    radius: 17
    color: Look.composer
    border.color: Look.hairline
}
