import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// How much the account has left, and until when.
ColumnLayout {
    id: meter

    required property Allowance allowance

    spacing: 9

    TabularText {
        objectName: "usageSummary"
        text: meter.allowance.summary
        color: Look.subtle
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
    Meter {
        objectName: "usageBar"
        Layout.fillWidth: true
        visible: meter.allowance.hasBalance
        title: "Usage remaining"
        value: meter.allowance.shareLeft
        color: Look.meterColors[meter.allowance.level]
    }
    SettingsText {
        visible: text !== ""
        text: meter.allowance.caption
        font: Look.controlFont
        color: Look.subtle
    }
}
