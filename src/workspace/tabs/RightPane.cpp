#include "workspace/tabs/RightPane.h"

#include "workspace/core/Core.h"

RightPane::RightPane(Core &core) : m_core(core)
{
    connect(&core.ending, &TurnEnding::answered, this, &RightPane::findSite);
    connect(&core.guard, &ProjectGuard::resolved, this, &RightPane::restoreSite);
    connect(&core.guard, &ProjectGuard::disconnected, this, [this] {
        detachChatTabs();
        forgetDetachedTabs();
    });
    connect(&core.library, &LibraryState::opened, this, [this] {
        hiddenPanes.clear();
        for (const ThreadInfo &chat : m_core.library.content().threads) {
            if (chat.projectTabs && chat.projectTabs->hidden)
                hiddenPanes.insert(chat.id);
        }
    });
    core.library.addWhenSaving([this](Library &copy) {
        const ThreadInfo *chat = m_core.library.currentChat();
        if (!chat)
            return;
        // Changing the copy costs a look at every chat, so it is left alone where that is possible.
        if (const auto captured = projectTabs(*chat); captured != chat->projectTabs)
            copy.threads[chat - m_core.library.content().threads.constData()].projectTabs = captured;
    });
}

void RightPane::detachChatTabs()
{
    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat)
        return;
    if (const auto captured = projectTabs(*chat); captured != chat->projectTabs)
        m_core.library.changeChat(chat->id)->projectTabs = captured;
}

// What was stored stays as long as the tabs on the screen say nothing about it.
std::optional<ProjectTabs> RightPane::projectTabs(const ThreadInfo &chat) const
{
    const bool isFolderKnown = !m_core.project.needsReconnect() && !m_core.project.folderCheckPending();
    const bool staysHidden = chat.projectTabs && chat.projectTabs->hidden && !browser();
    if (!isFolderKnown || chat.folder != m_core.project.folder() || staysHidden)
        return chat.projectTabs;
    return ProjectTabs::capture(tabs, tabID, chat.folder.toLocalFile(), hiddenPanes.contains(chat.id));
}
