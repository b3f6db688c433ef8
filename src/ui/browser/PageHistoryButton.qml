pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Back or Forward for a page. Its context menu lists the pages that lie that way.
Glyph {
    id: button

    required property RightPane pane
    required property WebTab tab
    required property bool back

    objectName: back ? "pageBack" : "pageForward"
    iconName: back ? "arrowLeft02" : "arrowRight02"
    title: back ? "Back" : "Forward"
    enabled: back ? tab.canGoBack : tab.canGoForward
    opacity: enabled ? 1 : 0.35
    onClicked: tab.travel(back)
    Keys.onMenuPressed: history.openBelow(button)

    MenuArea {
        id: history

        PopupMenu {
            MenuList {
                id: pages
                titles: button.back ? button.tab.page.backTitles : button.tab.page.forwardTitles
                onChosen: index => button.tab.page.travel(button.back, index + 1)
            }
            MenuDivider {
                visible: button.back && pages.count > 0
            }
            MenuRow {
                objectName: "returnToLauncher"
                visible: button.back
                title: "Return to tab launcher"
                onTriggered: button.pane.showLauncher(button.tab)
            }
        }
    }
}
