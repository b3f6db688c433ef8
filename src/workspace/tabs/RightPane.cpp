#include "workspace/tabs/RightPane.h"

#include "workspace/library/LibraryState.h"

RightPane::RightPane(LibraryState &library, CurrentProject &project) : m_library(library), m_project(project)
{
    connect(&library, &LibraryState::opened, this, [this] {
        hiddenPanes.clear();
        for (const ThreadInfo &chat : m_library.content().threads) {
            if (chat.projectTabs && chat.projectTabs->hidden)
                hiddenPanes.insert(chat.id);
        }
    });
}
