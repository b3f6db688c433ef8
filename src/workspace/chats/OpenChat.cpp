#include "workspace/chats/Chats.h"

#include "workspace/approvals/Approvals.h"
#include "workspace/composer/Composer.h"
#include "workspace/computer/ComputerUse.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/turn/Turn.h"
#include "workspace/window/WindowState.h"

void Chats::open(const DraftID &target, bool remember)
{
    m_window.showAutomations(false);
    const DraftID former = m_project.context();
    if (target == former && !target.thread.isNull()) {
        emit m_composer.focusRequested();
        return;
    }

    m_composer.sendAfterImport({});
    m_computer.revoke();
    if (m_turn.isRunning() && m_approvals.access() == Access::full)
        m_turn.stop();
    m_composer.keepDraft();
    if (remember && target != former) {
        m_previous.append(former);
        m_next.clear();
        emit historyChanged();
    }
    // Between its turns a chat keeps its agent. The next chat gets one of its own.
    if (!m_turn.isRunning())
        m_turn.stop();
    if (target != former)
        m_pane.detachChatTabs();

    m_library.change().current = target.thread;
    m_project.setFolder(target.project);
    m_project.accessContext = QUuid::createUuid();
    m_approvals.commandRun = {};
    showModeOfRun();

    if (!m_library.currentChat())
        m_pane.setBrowser(false);
    expandProject();
    m_composer.restoreDraft();
    emit m_composer.focusRequested();
    m_window.setError({});
    m_pane.restoreSite();
    m_project.touchFiles();
    m_library.saveSoon();
    emit opened();
}

// A turn that has begun with questions goes on with them, whatever the project allows to the next one.
void Chats::showModeOfRun()
{
    const QUuid chat = m_library.content().current;
    const bool asksInRun = m_turn.scheduledRun || (m_turn.runProject && !m_turn.runProject->automatic);
    if (!chat.isNull() && chat == m_turn.workingID && asksInRun)
        m_approvals.setAccess(Access::ask);
}

// Shows the chat in the sidebar, unless it stands among the pinned ones.
void Chats::expandProject()
{
    const ThreadInfo *chat = m_library.currentChat();
    if ((!chat || !chat->pinned) && m_collapsedProjects.removeAll(m_project.folder()) > 0)
        emit collapsedProjectsChanged();
}
