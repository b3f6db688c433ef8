pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// The pane beside the chat: a dividing line, the strip of tabs, and below it what the selected tab shows.
Box {
    id: area

    required property Workspace workspace
    /// The pointer is on the line, or drags it.
    property bool isLineLit: false

    readonly property WebTab tab: workspace.pane.tab
    readonly property string root: workspace.pane.root

    objectName: "rightPane"
    color: Look.ink
    Accessible.role: Accessible.Pane
    Accessible.name: "Right pane"

    Box {
        id: line
        width: 1
        height: area.height
        color: area.isLineLit ? Look.accent : Look.hairline
    }
    TitleLine {
        id: titleLine
        x: line.width
        width: area.width - x

        // The window's actions lie over the end of the line.
        TabStrip {
            x: 8
            width: titleLine.width - x - 158
            height: titleLine.height
            visible: area.tab !== null
            pane: area.workspace.pane
        }
    }
    // The keyboard stays here from one view to the next. In the composer a second Return would send the draft.
    FocusScope {
        id: content
        // Not anchors, which come too late: the first view would be made without a size.
        x: line.width
        y: titleLine.height
        width: area.width - x
        height: area.height - y

        // Of one item, so that the view is made anew for each place and never sees another.
        Repeater {
            model: area.tab ? [{
                tab: area.tab,
                kind: area.tab.kind,
                path: area.tab.path,
                root: area.tab.needsProject ? area.root : ""
            }] : []
            delegate: TabContent {
                required property var modelData

                width: content.width
                height: content.height
                workspace: area.workspace
                tab: modelData.tab
                kind: modelData.kind
                path: modelData.path
                root: modelData.root
            }
        }
    }
}
