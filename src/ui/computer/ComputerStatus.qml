pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// What the composer says while the agent may use other programs. Otherwise it takes no room.
Column {
    id: status

    required property Computer computer

    visible: computer.isEnabled || computer.session !== null

    Lazy {
        width: status.width
        active: status.computer.isEnabled
        sourceComponent: RowLayout {
            spacing: Look.gap

            Icon {
                Layout.leftMargin: 5
                name: "browser"
                size: 14
            }
            PlainText {
                Layout.fillWidth: true
                text: "Computer Use · One message"
                Accessible.role: Accessible.StaticText
                Accessible.name: text
            }
            ResponseButton {
                objectName: "turnOffComputerUse"
                Layout.rightMargin: 5
                implicitHeight: 24
                horizontalPadding: 6
                title: "Turn off"
                color: Look.actionText
                onClicked: status.computer.revokeComputer()
            }
        }
    }
    // Each session gets a fresh bar.
    Repeater {
        model: status.computer.session
        delegate: ComputerAccessBar {
            required property ComputerSession modelData

            x: 5
            width: status.width - 2 * x
            session: modelData
            onStopRequested: status.computer.revokeComputer()
        }
    }
}
