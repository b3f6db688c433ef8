import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Steps through the files that pass the filter. From a file that doesn't, "next" is the first of them.
Row {
    id: arrows

    required property ChangesTabState changes

    spacing: 5

    Glyph {
        objectName: "previousFile"
        iconName: "arrowLeft01"
        title: "Previous file"
        enabled: arrows.changes.matchIndex > 0
        opacity: enabled ? 1 : Look.disabledOpacity
        onClicked: arrows.changes.selectMatch(arrows.changes.matchIndex - 1)
    }
    Glyph {
        objectName: "nextFile"
        iconName: "arrowRight01"
        title: "Next file"
        enabled: arrows.changes.matchIndex + 1 < arrows.changes.matchCount
        opacity: enabled ? 1 : Look.disabledOpacity
        onClicked: arrows.changes.selectMatch(arrows.changes.matchIndex + 1)
    }
}
