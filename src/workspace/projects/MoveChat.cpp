#include "workspace/projects/ProjectOpening.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "platform/folderAnswers.h"
#include "platform/Paths.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"

using namespace std::chrono_literals;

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
    // Where the project was, a link may lead to it now, or to a network that has gone.
    const std::optional<bool> isSameProject =
        co_await within(2s, inBackground(&Paths::isSame, context.project.toLocalFile(), chosen.toLocalFile()));
    if (context != m_core.project.context() || !canMoveChat())
        co_return;
    const QUrl folder = checked(chosen, hasAnswered);
    if (folder.isEmpty() || folder == context.project)
        co_return;

    // Leaving the chat stores its draft and tabs with it, and ends its agent.
    enter(folder);
    if (!m_core.library.chat(context.thread))
        co_return;
    m_chats.forget(context.thread);
    ThreadInfo &chat = *m_core.library.changeChat(context.thread);
    if (isSameProject.value_or(false))
        chat.folder = folder;
    else
        settleIn(folder, chat);
    m_chats.select(context.thread, false);
}
