#include "workspace/chats/ShownChats.h"

#include "workspace/core/LibraryState.h"

ShownChats::ShownChats(const LibraryState &library) : m_library(library)
{
    connect(&library, &LibraryState::chatsChanged, this, &ShownChats::showAll);
    connect(&library, &LibraryState::changed, this, &ShownChats::showCurrent);
    connect(&library, &LibraryState::chatChanged, this, &ShownChats::showChat);
    showCurrent();
}

static ChatRow rowOf(const ThreadInfo &chat)
{
    return {chat.id, chat.title(), chat.folder, chat.pinned};
}

void ShownChats::showAll()
{
    QList<ChatRow> rows;
    for (const ThreadInfo &chat : m_library.content().threads)
        rows.append(rowOf(chat));
    if (rows != m_chats)
        m_chats = rows;
}

void ShownChats::showChat(const QUuid &id)
{
    const auto row = std::ranges::find(std::as_const(m_chats), id, &ChatRow::id);
    const ThreadInfo *chat = m_library.chat(id);
    if (chat && row != m_chats.cend() && *row != rowOf(*chat))
        m_chats.replace(row - m_chats.cbegin(), rowOf(*chat));
    if (id == m_library.content().current)
        showCurrent();
}

void ShownChats::showCurrent()
{
    const ThreadInfo *chat = m_library.currentChat();
    m_currentID = chat ? chat->id : QUuid();
    m_currentIsPinned = chat && chat->pinned;
    m_conversationTitle = chat ? chat->conversationTitle() : QStringLiteral("New chat");
}
