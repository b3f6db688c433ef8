import QtQuick
import Brindlark.Ui

/// An icon of resources/icons by its name, in one colour like the text beside it. Empty without a name.
Image {
    id: icon

    required property string name
    property real size: 14
    property color color: Look.foreground

    width: size
    height: size
    sourceSize.width: Math.ceil(size)
    sourceSize.height: Math.ceil(size)
    source: name === "" ? "" : `image://icons/${name}/${String(color).slice(1)}`
}
