import QtQuick
import Brindlark.Ui

/// A push button of the Git panel.
PushButton {
    objectName: title

    DimsLate on opacity {}
}
