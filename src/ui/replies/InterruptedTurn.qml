import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Why a turn has failed, and on the chat's last line the button that takes the work up again.
///
/// The button stands at the right of the reason where both fit, else below it.
Item {
    id: banner

    required property Workspace workspace
    required property var lineID
    required property string reason
    property bool latest: false
    /// The failure stands at the user's message, not at a reply.
    property bool isPrompt: false
    property bool hasBuildIssue: false
    /// The file or page that the request was about.
    property string referencePath

    readonly property Sending sending: workspace.sending
    readonly property bool isWide: latest && message.x + message.implicitWidth + 3 * Look.gap + resume.width <= width

    implicitHeight: latest ? Math.max(resume.y + resume.height, message.height) : message.height

    Icon {
        y: message.y + 1
        name: "alertCircle"
        color: Look.orange
    }
    PlainText {
        id: message
        objectName: "failureReason"
        x: 20
        y: banner.isWide ? Math.max(Math.round((resume.height - height) / 2), 0) : 0
        width: banner.width - x
        // The last line has no spacing below it.
        height: implicitHeight - 3
        text: banner.sending.displayReason(banner.reason, banner.latest, banner.sending.isModelPaused)
        color: Look.subtle
        lineHeightMode: Text.FixedHeight
        lineHeight: 19
        Accessible.role: Accessible.StaticText
        Accessible.name: text
    }
    PillButton {
        id: resume
        objectName: "resumeTurn"
        x: banner.isWide ? banner.width - width : 0
        y: banner.isWide ? 0 : message.height + Look.gap
        visible: banner.latest
        enabled: banner.sending.canResume
        implicitHeight: 28
        horizontalPadding: 9
        prominent: true
        font: Look.controlFont
        iconName: banner.isPrompt ? "reload" : "play"
        title: banner.isPrompt ? "Retry" : banner.hasBuildIssue ? "Fix preview" : "Continue"
        tip: banner.referencePath !== "" ? `Retry with ${banner.referencePath}`
            : banner.isPrompt ? "Retry with the original attachments"
            : "Check existing files and finish the interrupted task"
        onClicked: banner.isPrompt ? banner.sending.retry(banner.lineID) : banner.sending.resumeInterrupted(banner.lineID)
    }
}
