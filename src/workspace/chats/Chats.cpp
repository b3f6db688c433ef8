#include "workspace/chats/Chats.h"

#include "base/Characters.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/composer/Composer.h"
#include "workspace/computer/ComputerUse.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/turn/Turn.h"
#include "workspace/window/WindowState.h"

using namespace Qt::StringLiterals;

Chats::Chats(LibraryState &library, WindowState &window, Approvals &approvals, CurrentProject &project,
    ComputerUse &computer, Turn &turn, Composer &composer, RightPane &pane)
    : m_library(library)
    , m_window(window)
    , m_approvals(approvals)
    , m_project(project)
    , m_computer(computer)
    , m_turn(turn)
    , m_composer(composer)
    , m_pane(pane)
{
    connect(&library, &LibraryState::opened, this, &Chats::showStored);
    // A folder on a network says later what it allows.
    connect(&project, &CurrentProject::accessChanged, this, &Chats::showModeOfRun);
    connect(&window, &WindowState::modeChanged, this, [this] {
        m_composer.sendAfterImport({});
        m_computer.revoke();
    });
}

void Chats::select(const QUuid &id, bool remember)
{
    if (const ThreadInfo *chat = m_library.chat(id)) {
        open({id, chat->folder}, remember);
        return;
    }
    const bool isRemoved = m_library.content().removedProjects.contains(m_project.folder());
    open({{}, isRemoved ? QUrl() : m_project.folder()}, remember);
}

void Chats::startChat()
{
    open({}, true);
}

void Chats::pin(const QUuid &id)
{
    if (ThreadInfo *chat = m_library.changeChat(id)) {
        chat->pinned = !chat->pinned;
        m_library.saveSoon();
    }
}

void Chats::rename(const QUuid &id, const QString &name)
{
    const QString trimmed = name.trimmed();
    ThreadInfo *chat = trimmed.isEmpty() ? nullptr : m_library.changeChat(id);
    if (!chat)
        return;
    chat->name = Characters::first(120, trimmed);
    m_library.saveSoon();
}

void Chats::showRun()
{
    if (const ThreadInfo *chat = m_turn.workingChat())
        select(chat->id, true);
}

void Chats::navigate(QList<DraftID> &from, QList<DraftID> &to)
{
    if (m_window.showingAutomations()) {
        m_window.showAutomations(false);
        return;
    }
    if (from.isEmpty())
        return;
    const DraftID target = from.takeLast();
    to.append(m_project.context());
    emit historyChanged();
    open(target, false);
}

void Chats::moveDraftToEmptyChat(const QUrl &folder)
{
    const QUrl former = m_project.folder();
    const bool isNewChat = !m_library.currentChat();
    const Access access = m_approvals.access();
    const QString draft = m_composer.draft();
    const QList<Source> attachments = m_composer.attachments();
    open({{}, folder}, true);
    // What was written for the other folder before comes first.
    const bool isEmpty = m_composer.draft().isEmpty() && m_composer.attachments().isEmpty();
    if (!isNewChat || former == folder || !isEmpty)
        return;
    m_composer.setDraft(draft);
    m_composer.setAttachments(attachments);
    m_composer.forgetDraft(former);
    if (former.isEmpty() && access == Access::automatic)
        emit accessCarried(access);
}

void Chats::clearDraftProject()
{
    if (!m_library.currentChat() && !m_project.folder().isEmpty())
        moveDraftToEmptyChat({});
}

bool Chats::saveBeforeRestart()
{
    m_composer.keepDraft();
    if (!m_composer.hasNewDrafts())
        return m_library.save();
    m_window.notify(u"Send or clear new chat drafts before restarting"_s);
    return false;
}
