import QtQuick
import Brindlark.Ui

/// An icon of resources/icons by its name, in one colour like the text beside it.
Image {
    id: icon

    required property string name
    property real size: 14
    property color color: Look.foreground

    width: size
    height: size
    sourceSize.width: Math.ceil(size)
    sourceSize.height: Math.ceil(size)
    source: `image://icons/${name}/${String(color).slice(1)}`
}
