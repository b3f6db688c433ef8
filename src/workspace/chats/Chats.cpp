#include "workspace/chats/Chats.h"

#include "base/Characters.h"
#include "workspace/approvals/AccessMode.h"
#include "workspace/core/Core.h"
#include "workspace/sidechat/SideChats.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

Chats::Chats(Core &core, ToolPrompts &prompts, AccessMode &mode, SideChats &sideChats, RightPane &pane)
    : m_core(core)
    , m_prompts(prompts)
    , m_mode(mode)
    , m_sideChats(sideChats)
    , m_pane(pane)
    , m_shown(core.library)
{
    m_refusal.setSingleShot(true);
    connect(&core.library, &LibraryState::opened, this, &Chats::showStored);
    // A folder on a network says later what it allows.
    connect(&core.project, &CurrentProject::accessChanged, this, &Chats::showModeOfRun);
    connect(&core.window, &WindowState::modeChanged, this, [this] {
        m_core.composer.sendAfterImport({});
        m_core.computer.revoke();
    });
}

void Chats::select(const QUuid &id, bool remember)
{
    if (const ThreadInfo *chat = m_core.library.chat(id)) {
        open({id, chat->folder}, remember);
        return;
    }
    const bool isRemoved = m_core.library.content().removedProjects.contains(m_core.project.folder());
    open({{}, isRemoved ? QUrl() : m_core.project.folder()}, remember);
}

void Chats::startChat()
{
    if (m_core.window.mode() == WindowState::Mode::chat)
        m_sideChats.startChat();
    else
        open({}, true);
}

void Chats::pin(const QUuid &id)
{
    if (ThreadInfo *chat = m_core.library.changeChat(id)) {
        chat->pinned = !chat->pinned;
        m_core.library.saveSoon();
    }
}

void Chats::startRename(const QUuid &id)
{
    if (const ThreadInfo *chat = m_core.library.chat(id))
        m_core.window.alerts()->askToRename(*chat);
}

void Chats::startDelete(const QUuid &id)
{
    if (const ThreadInfo *chat = m_core.library.chat(id))
        m_core.window.alerts()->askToDelete(*chat);
}

void Chats::rename(const QUuid &id, const QString &name)
{
    const QString title = name.simplified();
    ThreadInfo *chat = title.isEmpty() ? nullptr : m_core.library.changeChat(id);
    if (!chat)
        return;
    chat->name = Characters::first(120, title);
    m_core.library.saveSoon();
}

void Chats::showRun()
{
    if (const ThreadInfo *chat = m_core.turn.workingChat())
        select(chat->id, true);
}

void Chats::navigate(QList<DraftID> &from, QList<DraftID> &to)
{
    if (m_core.window.showingAutomations()) {
        m_core.window.showAutomations(false);
        m_core.composer.requestFocus();
        return;
    }
    if (from.isEmpty())
        return;
    const DraftID target = from.takeLast();
    to.append(m_core.project.context());
    emit historyChanged();
    open(target, false);
}

void Chats::moveDraftToEmptyChat(const QUrl &folder)
{
    const QUrl former = m_core.project.folder();
    const bool isNewChat = !m_core.library.currentChat();
    const Access access = m_core.approvals.access();
    const QString draft = m_core.composer.draft();
    const QList<Source> attachments = m_core.composer.attachments();
    open({{}, folder}, true);
    // What was written for the other folder before comes first.
    const bool isEmpty = m_core.composer.draft().isEmpty() && m_core.composer.attachments().isEmpty();
    if (!isNewChat || former == folder || !isEmpty)
        return;
    m_core.composer.setDraft(draft);
    m_core.composer.setAttachments(attachments);
    m_core.composer.forgetDraft(former);
    if (former.isEmpty() && access == Access::automatic)
        m_mode.change(access);
}

void Chats::clearDraftProject()
{
    if (!m_core.library.currentChat() && !m_core.project.folder().isEmpty())
        moveDraftToEmptyChat({});
}

void Chats::quit()
{
    // One that never opened has told so since the start.
    const bool isSafe = !m_core.library.isOpen() || m_core.library.save();
    if (isSafe || m_refusal.isActive()) {
        QCoreApplication::quit();
        return;
    }
    m_core.window.warn(u"Quit again to leave without saving"_s);
    // Later it would be another wish, and whoever has it must be told anew.
    m_refusal.start(10s);
}

bool Chats::saveBeforeRestart()
{
    if (m_sideChats.holdsText()) {
        m_core.window.warn(u"Send or clear new chat drafts before restarting"_s);
        return false;
    }
    // A library that can't be opened may need the very version that the restart is for.
    const Library &library = m_core.library.content();
    const bool isEmpty = library.threads.isEmpty() && library.conversations.isEmpty() && library.scheduled.isEmpty();
    if (m_core.library.save() || (!m_core.library.isOpen() && isEmpty))
        return true;
    m_core.window.warn(u"Couldn't save history."_s);
    return false;
}
