import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Back and Forward through the panes that a tab has shown.
Row {
    id: buttons

    required property WebTab tab

    spacing: 3

    Glyph {
        objectName: "paneBack"
        iconName: "arrowLeft02"
        title: `Back (${CommandKeys.back})`
        enabled: buttons.tab.canGoBack
        opacity: enabled ? 1 : 0.35
        onClicked: buttons.tab.travel(true)
    }
    Glyph {
        objectName: "paneForward"
        iconName: "arrowRight02"
        title: `Forward (${CommandKeys.forward})`
        enabled: buttons.tab.canGoForward
        opacity: enabled ? 1 : 0.35
        onClicked: buttons.tab.travel(false)
    }
}
