import QtQuick
import Brindlark.Ui

/// The hour or the minute of a time. It is typed, or stepped with the up and down keys.
LineField {
    id: field

    /// Follows the caller's value only: `typed` and `stepped` ask for another.
    property int value
    property int highest
    /// A value with fewer gets zeros in front.
    property int digits: 2

    signal typed(int number)
    signal stepped(int steps)

    function showValue() {
        text = String(value).padStart(digits, "0");
    }

    function step(steps: int) {
        finishTyping();
        stepped(steps);
        showValue();
        selectAll();
    }

    // Not at each key: the "1" of "15" is a time of its own, and could change the half of the day.
    function finishTyping() {
        if (length > 0 && Number(text) !== value && Number(text) <= highest)
            typed(Number(text));
        showValue();
    }

    width: 42
    horizontalAlignment: TextInput.AlignHCenter
    inputMethodHints: Qt.ImhDigitsOnly
    Keys.onUpPressed: step(1)
    Keys.onDownPressed: step(-1)
    onValueChanged: showValue()
    onTextEdited: {
        if (length < 2)
            return;
        finishTyping();
        selectAll();
    }
    onEditingFinished: finishTyping()
    onActiveFocusChanged: if (activeFocus) selectAll()
    onReleased: selectAll()
    Component.onCompleted: showValue()

    validator: RegularExpressionValidator {
        regularExpression: /[0-9]{0,2}/
    }
}
