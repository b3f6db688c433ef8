pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui

/// A few choices side by side, of which one is chosen. `title` says for assistive technology what is chosen with it.
Box {
    id: segments

    property string title
    property var titles: []
    /// Follows the caller's value only: `chosen` asks for another.
    property int currentIndex: 0

    readonly property real widestTitle: Math.max(0, ...titles.map(text => metrics.advanceWidth(text)))

    signal chosen(int index)

    function chooseByKey(index: int) {
        if (index < 0 || index >= titles.length)
            return;
        chosen(index);
        buttons.itemAt(index).forceActiveFocus(Qt.TabFocusReason);
    }

    implicitWidth: titles.length * (Math.ceil(widestTitle) + 24) + 4
    implicitHeight: 28
    radius: 7
    color: Look.selected
    opacity: enabled ? 1 : Look.disabledOpacity
    Accessible.role: Accessible.Grouping
    Accessible.name: title
    Keys.onLeftPressed: chooseByKey(currentIndex - 1)
    Keys.onRightPressed: chooseByKey(currentIndex + 1)

    FontMetrics {
        id: metrics
        font: Look.controlFont
    }
    Repeater {
        id: buttons
        model: segments.titles

        ResponseButton {
            required property int index
            required property string modelData
            readonly property bool isChosen: index === segments.currentIndex
            readonly property real share: (segments.width - 4) / segments.titles.length

            objectName: "choose " + title
            x: 2 + Math.round(index * share)
            y: 2
            width: 2 + Math.round((index + 1) * share) - x
            height: segments.height - 4
            radius: 5
            title: modelData
            fill: isChosen ? Look.canvas : "transparent"
            color: isChosen ? Look.foreground : Look.sidebarText
            hoverEnabled: !isChosen
            Accessible.role: Accessible.RadioButton
            Accessible.selected: isChosen
            onClicked: segments.chosen(index)
        }
    }
}
