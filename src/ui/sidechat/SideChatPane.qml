import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// What a tab shows of its side chat.
Item {
    id: pane

    required property Workspace workspace
    required property WebTab tab

    FileHistoryButtons {
        id: history
        x: 10
        y: 10
        tab: pane.tab
    }
    SideChat {
        objectName: "tabSideChat"
        anchors.fill: parent
        anchors.topMargin: history.y + history.height + 10
        workspace: pane.workspace
        session: pane.tab.sideChat
    }
}
