import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// The branch, and what it is compared against.
Box {
    id: pill

    required property string from
    required property string to

    objectName: "branchPill"
    implicitWidth: row.implicitWidth + 24
    implicitHeight: 32
    radius: 16
    color: Look.sheet

    RowLayout {
        id: row
        x: 12
        width: pill.width - 24
        height: pill.height
        spacing: Look.gap

        Name {
            title: pill.from
        }
        Icon {
            name: "arrowRight02"
            color: Look.subtle
        }
        Name {
            title: pill.to
        }
    }

    component Name: IconLabel {
        Layout.fillWidth: true
        Layout.minimumWidth: Math.min(implicitWidth, 44)
        elide: Text.ElideMiddle
    }
}
