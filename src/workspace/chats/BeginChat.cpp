#include "workspace/chats/Chats.h"
#include "workspace/composer/Composer.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"

void Chats::beginChat()
{
    m_composer.forgetDraft(m_project.folder());
    m_next.clear();
    Library &library = m_library.change();
    library.threads.prepend({.folder = m_project.folder()});
    library.current = library.threads.first().id;
    emit historyChanged();
}
