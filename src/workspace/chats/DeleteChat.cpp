#include "workspace/chats/Chats.h"

#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

void Chats::deleteChat(const QUuid &id)
{
    if (id.isNull() || m_core.turn.isRunning())
        return;
    if (id == m_core.library.content().current)
        select({}, false);
    forget(id);
    m_core.library.change().threads.removeIf([&](const ThreadInfo &chat) { return chat.id == id; });
    m_core.library.saveSoon();
}

void Chats::forget(const QUuid &id)
{
    m_pane.forgetChat(id);
    for (ProjectPermission &permission : m_core.library.change().projectPermissions)
        permission.commandsByChat.remove(id);
    for (QList<DraftID> *history : {&m_previous, &m_next})
        history->removeIf([&](const DraftID &context) { return context.thread == id; });
    emit historyChanged();
}
