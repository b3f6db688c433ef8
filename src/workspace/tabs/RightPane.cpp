#include "workspace/tabs/RightPane.h"

#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"

RightPane::RightPane(LibraryState &library, CurrentProject &project) : m_library(library), m_project(project)
{
    connect(&library, &LibraryState::opened, this, [this] {
        hiddenPanes.clear();
        for (const ThreadInfo &chat : m_library.content().threads) {
            if (chat.projectTabs && chat.projectTabs->hidden)
                hiddenPanes.insert(chat.id);
        }
    });
    library.addWhenSaving([this](Library &copy) {
        const ThreadInfo *chat = m_library.currentChat();
        if (!chat)
            return;
        // Changing the copy costs a look at every chat, so it is left alone where that is possible.
        if (const auto captured = projectTabs(*chat); captured != chat->projectTabs)
            copy.threads[chat - m_library.content().threads.constData()].projectTabs = captured;
    });
}

void RightPane::detachChatTabs()
{
    const ThreadInfo *chat = m_library.currentChat();
    if (!chat)
        return;
    if (const auto captured = projectTabs(*chat); captured != chat->projectTabs)
        m_library.changeChat(chat->id)->projectTabs = captured;
}

// What was stored stays as long as the tabs on the screen say nothing about it.
std::optional<ProjectTabs> RightPane::projectTabs(const ThreadInfo &chat) const
{
    const bool isFolderKnown = !m_project.needsReconnect() && !m_project.folderCheckPending();
    const bool staysHidden = chat.projectTabs && chat.projectTabs->hidden && !browser();
    if (!isFolderKnown || chat.folder != m_project.folder() || staysHidden)
        return chat.projectTabs;
    return ProjectTabs::capture(tabs, tabID, chat.folder.toLocalFile(), hiddenPanes.contains(chat.id));
}
