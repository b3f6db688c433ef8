pragma ComponentBehavior: Bound

import QtQuick
import Brindlark.Ui
import Brindlark.Workspace

/// A conversation without a project above its composer: the general chat, or that of a tab.
///
/// It is a focus scope so that Escape still reaches it while the composer of a tab is disabled.
FocusScope {
    id: chat

    required property Workspace workspace
    required property SideChatSession session

    /// The greeting and the composer stand together, a little above the middle.
    readonly property bool greets: session.standalone && session.isEmpty
    readonly property real columnWidth: session.standalone ? Math.min(width, 772) - 2 * 18 : width - 2 * 14
    /// A ComposerAction.
    readonly property int action: {
        if (session.pending)
            return ComposerActionEnum.ComposerAction.stop;
        return session.hasDraft ? ComposerActionEnum.ComposerAction.send : ComposerActionEnum.ComposerAction.disabledSend;
    }

    function runAction() {
        if (session.pending)
            session.stop();
        else
            session.send();
        session.requestFocus();
    }

    Keys.onEscapePressed: event => {
        // A key that is still held has closed a menu just now.
        event.accepted = !event.isAutoRepeat && session.pending;
        if (event.accepted)
            session.stop();
    }
    Keys.onPressed: event => {
        if (lines.active)
            (lines.item as TranscriptList).turnPage(event);
    }

    Connections {
        target: chat.session

        // A reply must not take the keyboard from what the user is writing elsewhere.
        function onPendingChanged() {
            if (!chat.session.pending && (chat.activeFocus || !Popups.isWriting(chat.Window.activeFocusItem)))
                chat.session.requestFocus();
        }
    }
    Lazy {
        id: greeting
        x: Math.round((chat.width - width) / 2)
        y: Math.round(foot.y - 12 - height)
        active: chat.greets
        sourceComponent: Column {
            spacing: 24
            bottomPadding: 24

            BrindlarkGreeting {
                anchors.horizontalCenter: parent.horizontalCenter
            }
            PlainText {
                objectName: "chatGreeting"
                anchors.horizontalCenter: parent.horizontalCenter
                text: ChatGreeting.title(new Date())
                font: Qt.font({family: Look.family, pixelSize: Look.greetingFont.pixelSize, letterSpacing: -0.2})
                Accessible.role: Accessible.Heading
                Accessible.name: text
                // The user can come back to the window days later.
                Window.onActiveChanged: text = ChatGreeting.title(new Date())
            }
        }
    }
    Lazy {
        id: lines
        y: chat.session.standalone ? 44 + 14 : 14
        width: chat.width
        height: Math.max(foot.y - 12 - y, 0)
        active: !chat.session.isEmpty
        sourceComponent: TranscriptList {
            topMargin: Look.padding
            bottomMargin: Look.padding
            rows: SideChatRows {
                session: chat.session
            }
            delegate: SideChatRowView {
                width: chat.width
                contentWidth: chat.columnWidth - 2 * Look.padding
            }
        }
    }
    Lazy {
        anchors.centerIn: lines
        width: chat.columnWidth - 2 * Look.padding
        active: !chat.session.standalone && chat.session.isEmpty
        sourceComponent: SideChatIntroduction {}
    }
    Column {
        id: foot
        x: Math.round((chat.width - width) / 2)
        y: chat.greets ? Math.round((chat.height - 142 + greeting.height + 12 - height) / 2) : chat.height - 14 - height
        width: chat.columnWidth
        spacing: 12

        PlainText {
            objectName: "sideChatFailure"
            width: parent.width
            height: Math.ceil(implicitHeight)
            visible: text !== ""
            text: chat.session.failure
            color: Look.subtle
            horizontalAlignment: Text.AlignHCenter
            Accessible.role: Accessible.AlertMessage
            Accessible.name: text
        }
        Lazy {
            width: parent.width
            sourceComponent: chat.session.standalone ? generalComposer : compactComposer
        }
    }

    Component {
        id: generalComposer

        GeneralComposer {
            workspace: chat.workspace
            session: chat.session
            action: chat.action
            area: chat
            onActionTriggered: chat.runAction()
        }
    }
    Component {
        id: compactComposer

        CompactComposer {
            session: chat.session
            action: chat.action
            area: chat
            onActionTriggered: chat.runAction()
        }
    }
}
