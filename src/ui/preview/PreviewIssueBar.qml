import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// Says what is wrong with the previewed page, and offers to hand that to the agent.
Box {
    id: bar

    required property string summary
    required property string location

    signal fixRequested()
    signal dismissed()

    objectName: "previewIssue"
    implicitHeight: row.implicitHeight + 2 * 9
    color: Look.sheet

    RowLayout {
        id: row

        anchors.fill: parent
        anchors.leftMargin: 14
        anchors.rightMargin: 14
        spacing: 10

        Icon {
            name: "alert02"
            color: Look.orange
        }
        ColumnLayout {
            spacing: 2

            PlainText {
                Layout.fillWidth: true
                text: bar.summary
                font: Look.weighted(Look.controlFont, Font.Medium)
                wrapMode: Text.NoWrap
                elide: Text.ElideRight
                Accessible.role: Accessible.AlertMessage
                Accessible.name: text
            }
            PlainText {
                Layout.fillWidth: true
                text: bar.location
                color: Look.subtle
                wrapMode: Text.NoWrap
                elide: Text.ElideMiddle
                Accessible.role: Accessible.StaticText
                Accessible.name: text

                Tip {
                    text: bar.location
                }
            }
        }
        PillButton {
            objectName: "askToFix"
            horizontalPadding: 13
            prominent: true
            font: Look.controlFont
            title: "Ask to fix"
            tip: "Attach this issue for review before sending"
            onClicked: bar.fixRequested()
        }
        Glyph {
            objectName: "dismissIssue"
            iconName: "cancel01"
            title: "Dismiss preview issue"
            onClicked: bar.dismissed()
        }
    }
}
