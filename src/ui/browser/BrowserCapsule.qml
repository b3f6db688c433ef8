import QtQuick
import Brindlark.Ui

/// The ground of each group of the page's toolbar.
Box {
    implicitHeight: 34
    radius: 17
    color: Look.composer
    border.color: Look.hairline
}
