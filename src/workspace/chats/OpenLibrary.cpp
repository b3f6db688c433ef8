#include "workspace/chats/Chats.h"

#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

/// Shows what was on the screen when the program was last used.
void Chats::showStored()
{
    // The library can open late, when the user has begun to write: then that stays, as a new chat of the same folder.
    const bool isUsed = !m_core.project.folder().isEmpty() || !m_core.composer.draft().isEmpty() ||
                        !m_core.composer.attachments().isEmpty();
    if (isUsed) {
        m_core.library.change().current = {};
        m_core.project.checkAgain();
    } else {
        const ThreadInfo *chat = m_core.library.currentChat();
        m_core.project.setFolder(chat ? chat->folder : m_core.library.content().selectedProject);
        m_core.composer.restoreDraft();
    }
    m_pane.restoreTabs();
}
