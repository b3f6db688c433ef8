pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The project with its branch and the totals of its changes. It unfolds the list of files.
ResponseButton {
    id: row

    required property InspectorState changes
    required property string folderName
    required property bool expanded

    objectName: "changedFiles"
    horizontalPadding: 6
    title: changes.branch === "" ? folderName : `${folderName} · ${changes.branch}`
    tip: expanded ? "Hide files" : "Show changed files"
    Accessible.description: changes.isLoaded ? `${changes.status || totals.spoken}. ${tip}` : tip

    contentItem: RowLayout {
        spacing: 6

        Item {
            implicitWidth: 16
            implicitHeight: 16

            Icon {
                anchors.centerIn: parent
                visible: !arrow.visible
                name: row.changes.inWorkTree ? "gitBranch" : "folder01"
            }
            Icon {
                id: arrow
                anchors.centerIn: parent
                visible: row.hovered || row.expanded
                rotation: row.expanded ? 90 : 0
                name: "arrowRight01"
                size: 11

                Behavior on rotation {
                    Ease {
                        duration: Look.time(220)
                    }
                }
            }
        }
        IconLabel {
            Layout.fillWidth: true
            title: row.title
        }
        Lazy {
            visible: active
            active: !row.changes.isLoaded
            sourceComponent: WorkingText {
                title: "Checking changes"
            }
        }
        PlainText {
            objectName: "paneStatus"
            visible: row.changes.isLoaded && text !== ""
            text: row.changes.status
            color: Look.subtle
        }
        ReviewCounts {
            id: totals
            objectName: "paneTotals"
            visible: row.changes.status === ""
            plus: row.changes.plus
            minus: row.changes.minus
            grouped: false
        }
        PlainText {
            visible: row.changes.limited
            text: "…"
            color: Look.subtle

            Tip {
                text: "Totals include only the first 80 new files"
            }
        }
    }
}
