import QtQuick
import Brindlark.Ui

/// The numbers of added and removed lines.
Row {
    id: counts

    required property real plus
    required property real minus
    /// Leaves out a number that is 0.
    property bool compact: false
    property bool showsMinus: !compact || minus > 0
    /// Groups the digits as the user's locale does.
    property bool grouped: true
    property font font: Look.controlFont
    /// For a screen reader, which reads "−" as nothing.
    readonly property string spoken: `${written(plus)} lines added, ${written(minus)} removed`

    function written(number: real): string {
        return grouped ? number.toLocaleString(Qt.locale(), "f", 0) : String(number);
    }

    spacing: 4

    PlainText {
        visible: !counts.compact || counts.plus > 0
        text: "+" + counts.written(counts.plus)
        color: Look.added
        font: counts.font
    }
    PlainText {
        visible: counts.showsMinus
        text: "−" + counts.written(counts.minus)
        color: Look.removed
        font: counts.font
    }
}
