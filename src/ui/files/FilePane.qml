import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What the view of a folder and the view of a file stand on.
FocusScope {
    required property Workspace workspace
    required property WebTab tab

    // The keys go on here when the control that has led here is gone. At the start they belong to the composer.
    Component.onCompleted: {
        if ((Window.window as MainWindow)?.isFocusLost && !workspace.library.isLoading)
            forceActiveFocus();
    }
}
