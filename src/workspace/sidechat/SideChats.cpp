/*
 * Keeps the general chat and the tabs' sessions in one list, so that questions about pending
 * replies and unsent text cover them all. A session joins through watch(), which also passes its
 * pendingChanged on.
 */
#include "workspace/sidechat/SideChats.h"

#include "workspace/core/Core.h"

#include <algorithm>

SideChats::SideChats(Core &core) : m_core(core)
{
    watch(&m_chatSession);
}

SideChatSession *SideChats::makeSession(QObject &tab)
{
    auto *session = new SideChatSession(m_core, false, &tab);
    watch(session);
    connect(session, &QObject::destroyed, this, [this] {
        // QPointers are already null when destroyed is emitted, so this drops the dead entry. It
        // must come before the signal, whose listeners may call hasPending(), which dereferences
        // each entry unchecked.
        m_sessions.removeAll(nullptr);
        emit pendingChanged();
    });
    return session;
}

void SideChats::watch(SideChatSession *session)
{
    m_sessions.append(session);
    connect(session, &SideChatSession::pendingChanged, this, &SideChats::pendingChanged);
}

void SideChats::startChat()
{
    if (m_chatSession.isPending())
        return m_core.window.warn(QStringLiteral("Stop the current reply first"));
    m_conversations.closeSearch();
    m_chatSession.open({});
}

void SideChats::startDelete(const QUuid &id)
{
    const QList<Conversation> &saved = m_core.library.content().conversations;
    const auto conversation = std::ranges::find(saved, id, &Conversation::id);
    // An unknown id, or a reply still pending in the general chat, ends this silently.
    if (conversation != saved.end() && !m_chatSession.isPending())
        m_core.window.alerts()->askToDelete(*conversation);
}

bool SideChats::hasPending() const
{
    return std::ranges::any_of(m_sessions, [](const SideChatSession *session) { return session->isPending(); });
}

bool SideChats::holdsText() const
{
    return std::ranges::any_of(
        m_sessions, [](const SideChatSession *session) { return !session->standalone() && session->hasDraft(); });
}
