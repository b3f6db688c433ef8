import QtQuick
import Brindlark.Ui

/// A line of a menu that only tells something: a heading, a date.
PlainText {
    property string title

    width: parent?.width ?? 0
    height: 24
    leftPadding: 9
    rightPadding: 9
    text: title
    color: Look.subtle
    font: Look.detailFont
    wrapMode: Text.NoWrap
    maximumLineCount: 1
    elide: Text.ElideMiddle
    verticalAlignment: Text.AlignVCenter
    Accessible.role: Accessible.StaticText
    Accessible.name: title
}
