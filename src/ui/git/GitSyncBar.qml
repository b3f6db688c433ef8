pragma ComponentBehavior: Bound

import QtQuick
import QtQuick.Layouts
import Brindlark.Ui
import Brindlark.Workspace

/// The chosen remote, how far the branch is from it, and what can be done with it.
RowLayout {
    id: bar

    required property GitPanelState git

    readonly property bool hasRemote: git.remote !== ""
    readonly property bool canSync: git.branch !== "" && git.hasCommits

    spacing: Look.gap

    GitMenuButton {
        objectName: "remoteMenu"
        Layout.preferredWidth: 132
        title: bar.git.remote || "Remote"
        Accessible.description: "Remote"

        PopupMenu {
            MenuList {
                titles: bar.git.remotes
                tickedIndex: titles.indexOf(bar.git.remote)
                onChosen: index => bar.git.remote = titles[index]
            }
            MenuDivider {
                visible: bar.hasRemote
            }
            MenuRow {
                objectName: title
                title: "Add remote…"
                onTriggered: bar.git.forms.shown = GitForms.Kind.remote
            }
            MenuRow {
                objectName: title
                title: "Commit identity…"
                onTriggered: bar.git.forms.shown = GitForms.Kind.identity
            }
        }
    }
    Item {
        Layout.fillWidth: true
        implicitHeight: 28

        Row {
            objectName: "upstream"
            anchors.verticalCenter: parent.verticalCenter
            visible: bar.git.upstream !== ""
            spacing: 3
            Accessible.role: Accessible.StaticText
            Accessible.name: `${bar.git.upstream}, ${bar.git.ahead} ahead, ${bar.git.behind} behind`

            IconLabel {
                width: Math.min(implicitWidth, parent.parent.width - ahead.width - behind.width - 2 * parent.spacing)
                title: bar.git.upstream
                color: Look.subtle
                elide: Text.ElideMiddle
            }
            Count {
                id: ahead
                iconName: "arrowUp02"
                title: bar.git.ahead
            }
            Count {
                id: behind
                iconName: "arrowDown02"
                title: bar.git.behind
            }
            Tip {
                text: "Commits ahead and behind the tracked branch at last fetch"
            }
        }
    }
    Row {
        visible: bar.hasRemote
        spacing: Look.gap

        GitButton {
            title: "Fetch"
            onClicked: bar.git.fetch()
        }
        GitButton {
            enabled: bar.canSync && !bar.git.hasChanges
            title: "Pull…"
            tip: "Fast-forward a clean working tree"
            onClicked: bar.git.prepare(false)
        }
        GitButton {
            enabled: bar.canSync
            title: "Push…"
            onClicked: bar.git.prepare(true)
        }
        GitButton {
            enabled: bar.canSync
            iconName: "arrowUpRight01"
            title: "Pull request"
            onClicked: bar.git.openPullRequest()
        }
    }
    Row {
        visible: !bar.hasRemote
        spacing: Look.gap

        ResponseButton {
            objectName: title
            height: 28
            horizontalPadding: 6
            iconName: "arrowUpRight01"
            title: "Create on GitHub"
            color: Look.accent
            opacity: enabled ? 1 : Look.disabledOpacity
            Accessible.role: Accessible.Link
            onClicked: Desktop.openLink("https://github.com/new")

            DimsLate on opacity {}
        }
        GitButton {
            title: "Connect remote…"
            onClicked: bar.git.forms.shown = GitForms.Kind.remote
        }
    }

    component Count: IconLabel {
        iconSize: 12
        spacing: 3
        color: Look.subtle
    }
}
