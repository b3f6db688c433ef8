import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The window of the program.
Window {
    id: window

    required property Workspace workspace

    width: 900
    height: 600
    visible: true
    title: "Brindlark"

    ColumnLayout {
        anchors.fill: parent

        PlainText {
            objectName: "error"
            text: window.workspace.window.error
        }
    }
}
