pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Asks for the address of a repository and a new folder, and makes the clone the project on the screen.
Sheet {
    id: panel

    required property CloneState clone

    function chooseByKey(event: KeyEvent) {
        if (!event.isAutoRepeat && !address.inputMethodComposing)
            clone.choose();
    }

    title: "Clone repository"
    width: 500
    padding: 20
    dismissible: !clone.busy

    contentItem: Column {
        spacing: 16
        enabled: !panel.clone.busy
        Keys.onReturnPressed: event => panel.chooseByKey(event)
        Keys.onEnterPressed: event => panel.chooseByKey(event)

        PlainText {
            text: panel.title
            font: Look.brandFont
        }
        LineField {
            id: address
            objectName: placeholderText
            width: parent.width
            plain: true
            topPadding: 12
            bottomPadding: 12
            leftPadding: 12
            rightPadding: 12
            focus: true
            placeholderText: "HTTPS or SSH repository URL"
            text: panel.clone.address
            onTextEdited: panel.clone.address = text
            background: Box {
                radius: 10
                color: Look.sheet
            }
        }
        GitFailure {
            width: parent.width
            height: Math.min(implicitHeight, 240)
            visible: text !== ""
            text: panel.clone.failure
        }
        RowLayout {
            width: parent.width
            spacing: Look.gap

            Lazy {
                active: panel.clone.busy
                sourceComponent: WorkingText {
                    objectName: title
                    title: "Cloning repository"
                }
            }
            Item {
                Layout.fillWidth: true
            }
            PushButton {
                title: "Cancel"
                onClicked: panel.close()
            }
            PushButton {
                objectName: title
                enabled: panel.clone.canChoose
                prominent: true
                title: "Choose destination…"
                onClicked: panel.clone.choose()
            }
        }
    }
}
