#include "workspace/chats/Chats.h"

#include "workspace/composer/Composer.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/tabs/RightPane.h"

/// Shows what was on the screen when the program was last used.
void Chats::showStored()
{
    // The library can open late, when the user has begun to write: then that stays, as a new chat of the same folder.
    const bool isUsed =
        !m_project.folder().isEmpty() || !m_composer.draft().isEmpty() || !m_composer.attachments().isEmpty();
    if (isUsed) {
        m_library.change().current = {};
        m_project.setFolder(m_project.folder());
    } else {
        const ThreadInfo *chat = m_library.currentChat();
        m_project.setFolder(chat ? chat->folder : m_library.content().selectedProject);
        m_composer.restoreDraft();
    }
    m_pane.restoreSite();
}
