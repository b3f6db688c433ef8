pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Covers a preview whose site works only after a build, until that is there.
Box {
    id: card

    required property Workspace workspace
    required property WebTab tab
    /// A turn runs in the chat on the screen.
    required property bool isAnswering

    readonly property BuildRequest build: workspace.preview.build

    objectName: "buildPrompt"
    color: Look.ink

    // The page below gets neither clicks nor the wheel.
    MouseArea {
        anchors.fill: parent
        acceptedButtons: Qt.AllButtons
        hoverEnabled: true
        onWheel: wheel => wheel.accepted = true
    }
    Sight {
        id: sight
    }
    Timer {
        interval: 1000
        repeat: true
        running: sight.isOnScreen
        onTriggered: card.build.lookForBuild(card.tab)
    }
    Column {
        x: 24
        y: Math.round((card.height - height) / 2)
        width: card.width - 2 * x
        spacing: 12

        Item {
            width: parent.width
            height: tile.height + 6

            Box {
                id: tile
                anchors.horizontalCenter: parent.horizontalCenter
                width: 44
                height: 44
                radius: 11
                color: Look.primaryButton

                Icon {
                    anchors.centerIn: parent
                    name: "browser"
                    size: 22
                    color: Look.canvas
                }
            }
        }
        Sentence {
            width: parent.width
            text: "Build this site to preview it"
            font: Qt.font({family: Look.family, pixelSize: 21, weight: Font.Medium})
        }
        Sentence {
            width: Math.min(parent.width, 325)
            text: "Brindlark can compile the source files and open the finished site here."
            color: Look.subtle
        }
        Item {
            width: parent.width
            height: 8 + request.height

            PillButton {
                id: request
                objectName: "draftBuildRequest"
                anchors.horizontalCenter: parent.horizontalCenter
                y: 8
                height: 36
                visible: !card.isAnswering
                horizontalPadding: 16
                prominent: true
                iconName: "hammer"
                title: "Draft build request"
                onClicked: card.build.draft()
            }
            Lazy {
                anchors.centerIn: request
                active: card.isAnswering
                sourceComponent: WorkingText {
                    objectName: "waitingForBuild"
                    title: "Waiting for a build"
                }
            }
        }
    }

    component Sentence: PlainText {
        anchors.horizontalCenter: parent.horizontalCenter
        horizontalAlignment: Text.AlignHCenter
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
}
