import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The question of an approval with its icon. What stands in it follows at the right.
RowLayout {
    id: heading

    /// A value of ShownApproval.Kind.
    required property int kind
    readonly property string question: kind === ShownApproval.Edit ? "Allow this file change?"
        : kind === ShownApproval.Execute ? "Run this command?" : "Allow this action?"
    property string title: question

    spacing: Look.gap

    Icon {
        name: heading.kind === ShownApproval.Edit ? "fileAdd" : "computerTerminal01"
        color: Look.accent
    }
    PlainText {
        Layout.fillWidth: true
        text: heading.title
        font: Look.headlineFont
        Accessible.role: Accessible.Heading
        Accessible.name: text
    }
}
