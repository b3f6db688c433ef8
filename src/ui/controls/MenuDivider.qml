import QtQuick
import Brindlark.Ui

/// The line between two parts of a menu.
Item {
    width: parent?.width ?? 0
    height: 9

    Divider {
        x: 9
        y: 4
        width: parent.width - 18
    }
}
