import QtQuick
import Brindlark.Ui

/// A short sentence that slides in at the top of the window and goes by itself. Clicks pass through it.
Box {
    id: notice

    /// Empty while there is none.
    required property string sentence
    required property bool warns
    /// From 0 to 1 as it slides in.
    property real share: 0

    // The last sentence stays while the notice fades.
    function follow() {
        if (sentence !== "")
            label.title = sentence;
        share = sentence === "" ? 0 : 1;
    }

    objectName: "notice"
    x: Math.round((parent.width - width) / 2)
    y: Math.round((48 + height) * share - height)
    width: Math.min(label.implicitWidth + 2 * 16, parent.width - 2 * Look.padding)
    height: label.implicitHeight + 2 * 9
    visible: share > 0
    opacity: share
    radius: height / 2
    color: Look.material
    border.color: Look.hairline
    Accessible.role: Accessible.AlertMessage
    Accessible.name: label.title
    onSentenceChanged: follow()
    Component.onCompleted: follow()

    Behavior on share {
        Ease {}
    }

    IconLabel {
        id: label
        x: 16
        y: 9
        width: notice.width - 2 * x
        iconName: notice.warns ? "alertCircle" : "checkmarkCircle02"
    }
}
