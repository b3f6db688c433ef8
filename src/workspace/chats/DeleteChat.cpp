#include "workspace/chats/Chats.h"

#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

void Chats::deleteChat(const QUuid &id)
{
    const ThreadInfo *chat = m_core.library.chat(id);
    if (!chat || m_core.turn.isRunning())
        return;
    const QString folder = chat->folder.toLocalFile();
    if (id == m_core.library.content().current)
        select({}, false);
    m_pane.hiddenPanes.remove(id);

    Library &library = m_core.library.change();
    // Commands that were allowed in this chat are allowed nowhere else.
    if (const auto permission = library.projectPermissions.find(folder); permission != library.projectPermissions.end())
        permission->commandsByChat.remove(id);
    library.threads.removeIf([&](const ThreadInfo &other) { return other.id == id; });
    for (QList<DraftID> *history : {&m_previous, &m_next})
        history->removeIf([&](const DraftID &context) { return context.thread == id; });
    emit historyChanged();
    m_core.library.saveSoon();
}
