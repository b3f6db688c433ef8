#include "workspace/projects/ProjectOpening.h"

#include "platform/folderAnswers.h"
#include "platform/Mounts.h"
#include "platform/Paths.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"

bool ProjectOpening::canMoveChat() const
{
    return !m_core.turn.isRunning() && m_core.composer.pendingImports().isEmpty();
}

static void settleIn(const QUrl &folder, ThreadInfo &chat)
{
    chat.folder = folder;
    for (Line &line : chat.lines)
        line.previousProject = true;
    chat.sitePath.clear();
    chat.previewPage.clear();
    chat.projectTabs.reset();
    chat.savedEdits.clear();
    chat.pendingSources.removeIf([](const Source &source) { return !source.projectPath.isEmpty() || source.element; });
}

Task<> ProjectOpening::changeChatFolder(QUrl chosen)
{
    const DraftID context = m_core.project.context();
    const bool hasAnswered = co_await folderAnswers(chosen.toLocalFile());
    if (context != m_core.project.context() || !m_core.library.currentChat() || !canMoveChat())
        co_return;
    const QUrl folder = checked(chosen, hasAnswered);
    // A network that has gone is a good reason to move, and must not be waited for.
    const QString former = m_core.project.path();
    if (folder.isEmpty() || folder.toLocalFile() == (Mounts::canHang(former) ? former : Paths::canonical(former)))
        co_return;

    // Leaving the chat stores its draft and tabs with it, and ends its agent.
    enter(folder);
    m_chats.forget(context.thread);
    settleIn(folder, *m_core.library.changeChat(context.thread));
    m_chats.select(context.thread, false);
}
