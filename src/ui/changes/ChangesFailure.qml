import QtQuick
import Brindlark.Ui

/// An error of git in the place of the changes, or of one file's change.
Item {
    property alias text: failure.text

    GitFailure {
        id: failure
        anchors.fill: parent
        anchors.margins: Look.padding
    }
}
