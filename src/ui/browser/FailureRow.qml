import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Says why an address was refused or not loaded, and offers what may help.
Item {
    id: row

    required property TabPage page

    signal addressWanted()

    implicitHeight: line.implicitHeight + 2 * 10

    RowLayout {
        id: line
        anchors.fill: parent
        anchors.margins: 10
        spacing: Look.gap

        PlainText {
            objectName: "pageFailure"
            Layout.fillWidth: true
            text: row.page.failure
            color: Look.orange
            maximumLineCount: 2
            elide: Text.ElideRight
            Accessible.role: Accessible.AlertMessage
            Accessible.name: text
        }
        PushButton {
            objectName: "editAddress"
            visible: row.page.hasDraft
            title: "Edit address"
            onClicked: row.addressWanted()
        }
        PushButton {
            objectName: "retryPage"
            visible: !row.page.hasDraft && row.page.remedy === TabPage.Remedy.retry && row.page.canReload
            title: "Retry"
            onClicked: row.page.retry()
        }
        PushButton {
            objectName: "openElsewhere"
            visible: !row.page.hasDraft && row.page.remedy === TabPage.Remedy.otherBrowser
            title: "Open in default browser"
            onClicked: Desktop.openLink(row.page.missedAddress())
        }
        Glyph {
            objectName: "dismissFailure"
            iconName: "cancel01"
            title: "Dismiss"
            onClicked: row.page.cancelAddressEdit()
        }
    }
}
