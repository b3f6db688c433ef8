import QtQuick
import Brindlark.Ui

/// The tooltip of the item in which it stands: `Icon { Tip { text: "Pinned" } }`.
HoverHandler {
    id: tip

    property string text

    readonly property bool isWanted: hovered && text !== ""
    readonly property point pointer: point.scenePosition

    onIsWantedChanged: isWanted ? Tips.add(tip, parent) : Tips.remove(tip)
}
