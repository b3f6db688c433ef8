import QtQuick
import Brindlark.Ui

/// The pills that open in the right pane what a reply has done to the project. Each is hidden until it is offered.
Row {
    id: pills

    property bool offersPreview: false
    property bool offersChanges: false

    signal resultRequested(preview: bool)

    visible: offersPreview || offersChanges
    spacing: Look.gap

    PillButton {
        objectName: "showPreview"
        visible: pills.offersPreview
        horizontalPadding: 11
        iconName: "browser"
        title: "Preview"
        tip: "Open the live site in the right pane"
        color: Look.actionText
        onClicked: pills.resultRequested(true)
    }
    PillButton {
        objectName: "showChanges"
        visible: pills.offersChanges
        horizontalPadding: 11
        iconName: "gitCompare"
        title: "Changes"
        tip: "Review project changes in the right pane"
        onClicked: pills.resultRequested(false)
    }
}
