pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// What a window manager would put around the window: three buttons, an edge, and grips to resize it.
///
/// It lies above all sheets, so that the window can be moved, resized and closed while one is open.
Item {
    id: frame

    required property Window window
    readonly property bool fillsScreen: window.visibility === Window.Maximized || window.visibility === Window.FullScreen

    // While a popup is open, Qt drops the wheel unless the topmost item under the pointer belongs to that popup.
    containmentMask: QtObject {
        function contains(at: point): bool {
            return false;
        }
    }

    TitleLine {
        width: frame.width
        height: Math.min(2 * titleCenter, (Popups.top as FloatingPanel)?.y ?? 0)
        visible: Popups.sheetOpen
    }
    Repeater {
        model: frame.fillsScreen ? [] : [
            Qt.LeftEdge, Qt.RightEdge, Qt.TopEdge, Qt.BottomEdge,
            Qt.LeftEdge | Qt.TopEdge, Qt.RightEdge | Qt.TopEdge, Qt.LeftEdge | Qt.BottomEdge, Qt.RightEdge | Qt.BottomEdge,
        ]
        delegate: MouseArea {
            required property int modelData
            readonly property bool changesWidth: modelData & (Qt.LeftEdge | Qt.RightEdge)
            readonly property bool changesHeight: modelData & (Qt.TopEdge | Qt.BottomEdge)
            readonly property int thickness: changesWidth && changesHeight ? 12 : 4
            readonly property bool isFalling: !(modelData & Qt.LeftEdge) === !(modelData & Qt.TopEdge)

            x: modelData & Qt.RightEdge ? frame.width - width : 0
            y: modelData & Qt.BottomEdge ? frame.height - height : 0
            width: changesWidth ? thickness : frame.width
            height: changesHeight ? thickness : frame.height
            cursorShape: !changesHeight ? Qt.SizeHorCursor : !changesWidth ? Qt.SizeVerCursor
                : isFalling ? Qt.SizeFDiagCursor : Qt.SizeBDiagCursor
            onPressed: {
                frame.window.startSystemResize(modelData);
                // The release goes to the window manager, so the press is ended here, as in TitleLine.
                visible = false;
                visible = true;
            }
        }
    }
    Row {
        x: 6
        y: 13

        WindowButton {
            objectName: "closeWindow"
            title: "Close window"
            onClicked: frame.window.close()

            Stroke {
                rotation: 45
            }
            Stroke {
                rotation: -45
            }
        }
        WindowButton {
            objectName: "minimise"
            title: "Minimise"
            onClicked: Desktop.minimise(frame.window)

            Box {
                x: 3
                y: 6
                width: 6
                height: 1
                antialiasing: true
                color: Look.sidebarText
            }
        }
        WindowButton {
            objectName: "maximise"
            title: frame.fillsScreen ? "Restore" : "Maximise"
            onClicked: frame.window.visibility = frame.fillsScreen ? Window.Windowed : Window.Maximized

            Box {
                anchors.fill: parent
                anchors.margins: frame.fillsScreen ? 4 : 3
                antialiasing: true
                color: "transparent"
                border.color: Look.sidebarText
            }
        }
    }
    Box {
        anchors.fill: parent
        visible: !frame.fillsScreen
        containmentMask: frame.containmentMask
        color: "transparent"
        border.color: Look.edge
    }

    component Stroke: Rectangle {
        x: 2
        y: 5.5
        width: 8
        height: 1
        antialiasing: true
        color: Look.sidebarText
    }
}
