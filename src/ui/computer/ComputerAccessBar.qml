import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// Names the shared window, and puts each step in it to the user.
Column {
    id: bar

    required property ComputerSession session

    readonly property string proposal: session?.proposal ?? ""

    signal stopRequested()

    objectName: "accessBar"
    spacing: 8
    onProposalChanged: if (proposal !== "") guard.noteNewCard()

    RowLayout {
        width: bar.width
        spacing: Look.gap

        Icon {
            name: "browser"
            size: 14
        }
        PlainText {
            Layout.fillWidth: true
            text: "Sharing · " + (bar.session?.name ?? "")
            wrapMode: Text.NoWrap
            maximumLineCount: 1
            elide: Text.ElideMiddle
            Accessible.role: Accessible.StaticText
            Accessible.name: text
        }
        PushButton {
            objectName: "stopSharing"
            title: "Stop sharing"
            onClicked: bar.stopRequested()
        }
    }
    ScrollArea {
        width: bar.width
        height: Math.min(contentHeight, 80)
        visible: bar.proposal !== ""
        contentHeight: step.height
        onVisibleChanged: contentY = 0

        SelectableText {
            id: step
            objectName: "proposal"
            // Clear of the scroll bar.
            width: bar.width - Look.gap
            text: bar.proposal
        }
    }
    Item {
        width: bar.width
        height: answers.height
        visible: bar.proposal !== ""

        Row {
            id: answers
            anchors.right: parent.right
            spacing: Look.gap

            PushButton {
                objectName: "denyStep"
                title: "Deny"
                onClicked: bar.session.respond(bar.session.pendingID, false)
            }
            PushButton {
                objectName: "allowStep"
                title: "Allow once"
                prominent: true
                onClicked: {
                    guard.start();
                    bar.session.respond(bar.session.pendingID, true);
                }
            }
        }
        CardGuard {
            id: guard
            anchors.fill: answers
        }
    }
}
