#pragma once

#include "workspace/sidechat/ConversationRows.h"
#include "workspace/sidechat/SideChatSession.h"

#include <QPointer>

/// The chats without a project: the general chat of chat mode, and those in tabs.
class SideChats : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(SideChatSession *chatSession READ chatSession CONSTANT)
    Q_PROPERTY(ConversationRows *conversations READ conversations CONSTANT)

public:
    explicit SideChats(Core &core);

    SideChatSession *chatSession() { return &m_chatSession; }
    ConversationRows *conversations() { return &m_conversations; }
    /// The tab owns it.
    SideChatSession *makeSession(QObject &tab);

    /// Opens a new conversation in the general chat, or tells the user why not.
    void startChat();
    /// Asks the user whether the conversation shall go.
    Q_INVOKABLE void startDelete(const QUuid &conversation);

    bool hasPending() const;
    /// Unsent text that nothing keeps, because it was written in a tab.
    bool holdsText() const;

signals:
    void pendingChanged();

private:
    void watch(SideChatSession *session);

    Core &m_core;
    SideChatSession m_chatSession{m_core, true};
    ConversationRows m_conversations{m_core};
    QList<QPointer<SideChatSession>> m_sessions;
};
