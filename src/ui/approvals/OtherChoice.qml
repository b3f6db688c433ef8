import QtQuick
import Brindlark.Ui

/// A push button beside a `PrimaryChoice`, in the same shape.
PushButton {
    implicitHeight: 32
    radius: height / 2
    horizontalPadding: 14
}
