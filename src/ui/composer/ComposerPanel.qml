import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The rules for a popup that prepares the next message: it closes when its choice would count for another chat or come
/// too late for the turn, and afterwards the user can write on.
Item {
    id: rules

    required property Workspace workspace
    /// May be null while it is closed.
    required property FloatingPanel popup

    readonly property bool isOpen: popup !== null && popup.visible
    readonly property string accessContext: String(workspace.project.accessContext)
    readonly property bool isRunning: workspace.turn.isRunning

    /// What the popup has asked is out of date, whether it is still open or not.
    signal outdated()

    function returnFocus() {
        if (Popups.count === 0 && !workspace.window.creatingProject && !Popups.isWriting(Window.activeFocusItem))
            workspace.composer.requestFocus();
    }

    visible: false
    onAccessContextChanged: outdated()
    onIsRunningChanged: if (isRunning) outdated()
    onOutdated: if (isOpen) popup.close()
    onIsOpenChanged: if (!isOpen && !isRunning) later.restart()

    // What was chosen in the popup may open something else first.
    Timer {
        id: later
        interval: 0
        onTriggered: rules.returnFocus()
    }
}
