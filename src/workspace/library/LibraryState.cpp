#include "workspace/library/LibraryState.h"

#include <algorithm>

LibraryState::LibraryState(KeyStore &keys) : m_keys(keys), m_work(*this) {}

const ThreadInfo *LibraryState::chat(const QUuid &id) const
{
    const auto chat = std::ranges::find(m_content.threads, id, &ThreadInfo::id);
    return chat == m_content.threads.end() ? nullptr : &*chat;
}

Library &LibraryState::change()
{
    m_hasChanged = true;
    tellChangesSoon();
    return m_content;
}

ThreadInfo *LibraryState::changeChat(const QUuid &id)
{
    const ThreadInfo *found = chat(id);
    if (!found)
        return nullptr;
    m_changedChats.insert(id);
    tellChangesSoon();
    return &m_content.threads[found - m_content.threads.constData()];
}

void LibraryState::tellChangesSoon()
{
    if (!std::exchange(m_isTelling, true))
        QMetaObject::invokeMethod(this, &LibraryState::tellChanges, Qt::QueuedConnection);
}

void LibraryState::tellChanges()
{
    m_isTelling = false;
    const QSet<QUuid> chats = std::exchange(m_changedChats, {});
    if (std::exchange(m_hasChanged, false))
        emit changed();
    for (const QUuid &id : chats)
        emit chatChanged(id);
}

bool LibraryState::save()
{
    return m_isOpen;
}

void LibraryState::saveSoon() {}
