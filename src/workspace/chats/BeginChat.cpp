#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"

void Chats::beginChat()
{
    m_core.composer.forgetDraft(m_core.project.folder());
    m_next.clear();
    Library &library = m_core.library.change();
    library.threads.prepend({.id = std::exchange(m_nextChat, QUuid::createUuid()), .folder = m_core.project.folder()});
    library.current = library.threads.first().id;
    emit historyChanged();
}
