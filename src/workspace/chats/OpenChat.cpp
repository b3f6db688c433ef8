#include "workspace/chats/Chats.h"

#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/tools/ToolPrompts.h"

void Chats::open(const DraftID &target, bool remember)
{
    m_core.window.showAutomations(false);
    const DraftID former = m_core.project.context();
    if (target == former && !target.thread.isNull()) {
        m_core.composer.requestFocus();
        return;
    }

    m_core.composer.sendAfterImport({});
    m_prompts.withdraw();
    m_core.computer.revoke();
    if (m_core.turn.isRunning() && m_core.approvals.access() == Access::full)
        m_core.turn.stop();
    m_core.composer.keepDraft();
    if (remember && target != former) {
        m_previous.append(former);
        m_next.clear();
        emit historyChanged();
    }
    // Between its turns a chat keeps its agent. The next chat gets one of its own.
    if (!m_core.turn.isRunning())
        m_core.turn.stop();
    if (target != former)
        m_pane.detachChatTabs();

    m_core.library.changeOutsideChats().current = target.thread;
    m_core.project.setFolder(target.project);
    m_core.project.renewAccess();
    m_pane.closeEmptyInspector();
    showModeOfRun();

    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat)
        m_pane.hide();
    // A pinned chat is not listed under its project.
    if (!chat || !chat->pinned)
        expandProject(target.project);
    m_core.composer.restoreDraft();
    m_core.composer.requestFocus();
    m_core.window.setError({});
    m_pane.restoreTabs();
    m_core.project.touchFiles();
    m_core.library.saveLater();
    emit opened();
}

// A turn that has begun with questions goes on with them, whatever the project allows to the next one.
void Chats::showModeOfRun()
{
    const QUuid chat = m_core.library.content().current;
    const bool asksInRun =
        m_core.turn.scheduledRun() || (m_core.turn.runProject() && !m_core.turn.runProject()->automatic);
    if (!chat.isNull() && chat == m_core.turn.workingID() && asksInRun)
        m_core.approvals.setAccess(Access::ask);
}

void Chats::setCollapsedProjects(const QList<QUrl> &folders)
{
    if (std::exchange(m_collapsedProjects, folders) != folders)
        emit collapsedProjectsChanged();
}

void Chats::expandProject(const QUrl &folder)
{
    if (m_collapsedProjects.removeAll(folder) > 0)
        emit collapsedProjectsChanged();
}
