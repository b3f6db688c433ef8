import QtQuick
import Brindlark.Ui

/// A short question with two answers, and perhaps a text field. Either answer closes it.
///
/// Return confirms, unless that destroys or grants something: then the button must be pressed.
Sheet {
    id: alert

    property string message
    required property string confirmTitle
    property bool canConfirm: true
    property bool destructive: false
    property bool grants: false
    /// The placeholder of the text field. Without it there is none.
    property string fieldName
    property alias fieldText: field.text

    signal confirmed()

    function confirm() {
        confirmed();
        close();
    }

    function confirmByKey(event: KeyEvent) {
        const isHarmless = !destructive && !grants;
        if (isHarmless && canConfirm && !event.isAutoRepeat && !field.inputMethodComposing)
            confirm();
    }

    width: 360
    padding: 20
    // Backwards, so that a long name shows its beginning.
    onAboutToShow: field.select(field.length, 0)

    contentItem: Column {
        spacing: Look.gap
        focus: alert.fieldName === ""
        Keys.onReturnPressed: event => alert.confirmByKey(event)
        Keys.onEnterPressed: event => alert.confirmByKey(event)

        PlainText {
            width: parent.width
            text: alert.title
            font: Look.weighted(Look.title3Font, Font.DemiBold)
            maximumLineCount: 4
            elide: Text.ElideRight
        }
        PlainText {
            width: parent.width
            visible: alert.message !== ""
            text: alert.message
            color: Look.subtle
            lineHeight: 1.15
            maximumLineCount: 16
            elide: Text.ElideRight
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
        Item {
            width: parent.width
            height: field.height + 4
            visible: alert.fieldName !== ""

            LineField {
                id: field
                objectName: "alertField"
                y: 4
                width: parent.width
                focus: alert.fieldName !== ""
                placeholderText: alert.fieldName
            }
        }
        Flow {
            width: parent.width
            topPadding: 10
            spacing: Look.gap
            leftPadding: Math.max(width - cancel.width - spacing - accept.width, 0)

            PushButton {
                id: cancel
                objectName: "alertCancel"
                width: Math.max(implicitWidth, 72)
                title: "Cancel"
                onClicked: alert.close()
            }
            PushButton {
                id: accept
                objectName: "alertConfirm"
                width: Math.max(implicitWidth, 72)
                enabled: alert.canConfirm
                title: alert.confirmTitle
                prominent: true
                destructive: alert.destructive
                onClicked: alert.confirm()
            }
        }
    }
}
