import QtQuick
import Brindlark.Ui

/// One line of text in which what was searched for is bold.
PlainText {
    /// A MarkedText.
    required property var parts

    readonly property string whole: parts.before + parts.hit + parts.after

    function escaped(plain: string): string {
        return plain.replace(/&/g, "&amp;").replace(/</g, "&lt;").replace(/>/g, "&gt;");
    }

    text: escaped(parts.before) + `<font color="${Look.actionText}"><b>${escaped(parts.hit)}</b></font>`
        + escaped(parts.after)
    textFormat: Text.StyledText
    wrapMode: Text.NoWrap
    elide: Text.ElideRight
}
