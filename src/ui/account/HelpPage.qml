pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui

/// Links to the maker's site, and two short explanations.
ColumnLayout {
    id: page

    required property string site

    spacing: 18

    Headline {
        text: "Privacy and verification"
    }
    SiteLink {
        title: "Privacy policy"
        path: "/privacy#mac"
    }
    SiteLink {
        title: "How Brindlark works"
        path: "/how-it-works"
    }
    SiteLink {
        title: "Verify inference"
        path: "/verify"
    }
    SiteLink {
        title: "Terms"
        path: "/terms"
    }
    Divider {}
    Headline {
        text: "Building a site"
    }
    SettingsText {
        text: "Link a project folder and describe a site in a new chat. Brindlark saves your code on this computer and opens the site on the right. Send follow-ups in the same chat to update it."
    }
    Headline {
        text: "Project access"
    }
    SettingsText {
        text: "If the system needs folder access, choose the original project folder when you send. You can review edits and commands in the composer."
    }

    component Headline: SettingsText {
        font: Look.headlineFont
        Accessible.role: Accessible.Heading
    }
    component SiteLink: SettingsButton {
        required property string path

        objectName: title
        color: Look.accent
        Accessible.role: Accessible.Link
        onClicked: Desktop.openLink(page.site + path)
    }
}
