import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// Asks before a link of a preview leads out of the project.
Alert {
    required property TabPage page

    visible: true
    title: "Open external link?"
    message: "This preview wants to open a website outside the project.\n\n" + page.site.externalAddress
    confirmTitle: "Open in new tab"
    onConfirmed: page.followExternalLink()
    onClosed: page.site.dismissExternalLink()
}
