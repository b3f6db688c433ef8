#include "workspace/approvals/AccessMode.h"

#include "engine/agent/Agent.h"
#include "platform/folderAnswers.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

AccessMode::AccessMode(Core &core, ApprovalRouting &routing) : m_core(core), m_routing(routing), m_work(core.window)
{
    connect(&core.library, &LibraryState::changed, this, &AccessMode::changed);
    connect(&core.approvals, &ApprovalState::accessChanged, this, &AccessMode::changed);
    connect(&core.project, &CurrentProject::folderChanged, this, &AccessMode::changed);
    connect(&core.project, &CurrentProject::accessChanged, this, &AccessMode::changed);
    connect(&core.turn, &Turn::statusChanged, this, &AccessMode::changed);
}

void AccessMode::change(Access access)
{
    m_work.restart(u"change"_s, changeOnceAnswered(access));
}

Task<> AccessMode::changeOnceAnswered(Access access)
{
    const DraftID context = m_core.project.context();
    const bool hasAnswered = co_await folderAnswers(m_core.project.path());
    if (context != m_core.project.context())
        co_return;
    if (hasAnswered)
        changeNow(access);
    else if (!m_core.project.needsReconnect())
        m_core.guard.disconnectProject();
}

void AccessMode::changeNow(Access access)
{
    if (!canChange() || (access == Access::full && !canBeFull()) || !m_core.guard.verifyCurrentProject() ||
        (m_core.turn.isRunning() && !m_core.guard.verifyRunProject()))
        return;
    m_core.approvals.setCommandRun({});
    if (access == Access::ask)
        clearCommands();
    // Choosing the same mode again completes a grant that was given in part.
    if (access == m_core.approvals.access() && !chatOnlyEdits() && !projectEditsOnly())
        return;
    if (access == Access::ask && willInterrupt())
        m_core.ending.fail(u"Switched to Ask for approval. Continue to review commands before they run."_s);
    // The agent that the chat keeps was started with the mode of before.
    if (!m_core.turn.isRunning())
        m_core.turn.endAgent();
    set(access, access == Access::automatic);
    if (m_core.turn.isRunning())
        routeAgain();
}

void AccessMode::grantFull(const QUuid &context)
{
    if (context == m_core.project.accessContext())
        change(Access::full);
}

void AccessMode::routeAgain()
{
    if (m_core.turn.agent())
        m_core.turn.agent()->setAsking(m_core.approvals.access() == Access::ask);
    m_core.turn.setRunProject(m_core.project.permission());
    const QList<Approval> waiting = m_core.approvals.pending();
    m_core.approvals.setPending({});
    for (const Approval &approval : waiting)
        m_routing.route(approval);
}

void AccessMode::set(Access access, bool shellAllowed)
{
    m_core.approvals.setAccess(access);
    const QString path = m_core.project.path();
    if (access == Access::full || path.isEmpty())
        return;
    m_core.project.rememberFolder(path);
    auto &permissions = m_core.library.change().projectPermissions;
    if (const auto permission = permissions.find(path); permission != permissions.end()) {
        permission->automatic = access == Access::automatic;
        permission->shellAllowed = shellAllowed;
    }
    // What isn't safe on disk is not promised for the next start.
    if (!m_core.library.save() && m_core.library.isOpen() && access == Access::automatic && permissions.contains(path))
        m_core.library.change().projectPermissions[path].automatic = false;
    if (chatOnlyEdits())
        m_core.window.warn(u"Couldn’t save this folder. Edits are approved for this chat only."_s);
}

void AccessMode::clearCommands()
{
    m_core.approvals.setCommandRun({});
    const ThreadInfo *chat = m_core.library.currentChat();
    const QString path = m_core.project.path();
    if (path.isEmpty())
        return;
    if (chat && m_core.library.content().projectPermissions.contains(path))
        m_core.library.change().projectPermissions[path].commandsByChat.remove(chat->id);
    m_core.library.saveSoon();
}

bool AccessMode::canChange() const
{
    return !m_core.turn.isRunning() ||
           (!m_core.turn.scheduledRun() && !m_core.turn.inBackground() && m_core.approvals.access() != Access::full);
}

bool AccessMode::canBeFull() const
{
    return !m_core.turn.isRunning() && !m_core.project.folder().isEmpty();
}

bool AccessMode::chatOnlyEdits() const
{
    return m_core.approvals.access() == Access::automatic && !m_core.project.folder().isEmpty() &&
           !m_routing.remembersProjectEdits();
}

bool AccessMode::projectEditsOnly() const
{
    return m_core.approvals.access() == Access::automatic && m_routing.remembersProjectEdits() &&
           !m_core.library.content().projectPermissions.value(m_core.project.path()).shellAllowed.value_or(false);
}

QString AccessMode::editsLabel() const
{
    return chatOnlyEdits() ? u"Chat edits only"_s : projectEditsOnly() ? u"Project edits only"_s : QString();
}

bool AccessMode::willInterrupt() const
{
    return m_core.turn.isRunning() && m_core.turn.agent() && m_core.turn.agent()->access() == Access::automatic;
}

QString AccessMode::commandLabel() const
{
    if (m_core.turn.isRunning() && m_core.approvals.commandRun() == m_core.turn.run())
        return u"All commands this turn"_s;
    const qsizetype count = m_routing.allowedCommands().size();
    if (count == 0)
        return {};
    return count == 1 ? u"1 command allowed"_s : u"%1 commands allowed"_s.arg(count);
}

QString AccessMode::label() const
{
    const Access access = m_core.approvals.access();
    const QString grant = access == Access::ask && m_core.turn.isRunning() ? commandLabel() : editsLabel();
    return grant.isEmpty() ? accessName(access) : grant;
}
