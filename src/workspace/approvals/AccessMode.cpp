#include "workspace/approvals/AccessMode.h"

#include "engine/agent/Agent.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/projects/ProjectGuard.h"
#include "workspace/turn/Turn.h"
#include "workspace/turn/TurnEnding.h"
#include "workspace/window/WindowState.h"

using namespace Qt::StringLiterals;

AccessMode::AccessMode(LibraryState &library, WindowState &window, Approvals &approvals, CurrentProject &project,
    Turn &turn, TurnEnding &ending, ProjectGuard &guard, ApprovalRouting &routing)
    : m_library(library)
    , m_window(window)
    , m_approvals(approvals)
    , m_project(project)
    , m_turn(turn)
    , m_ending(ending)
    , m_guard(guard)
    , m_routing(routing)
{
    connect(&library, &LibraryState::changed, this, &AccessMode::changed);
    connect(&approvals, &Approvals::accessChanged, this, &AccessMode::changed);
    connect(&project, &CurrentProject::folderChanged, this, &AccessMode::changed);
    connect(&project, &CurrentProject::accessChanged, this, &AccessMode::changed);
    connect(&turn, &Turn::statusChanged, this, &AccessMode::changed);
}

void AccessMode::change(Access access)
{
    const bool isFullNow = access == Access::full && !m_turn.isRunning() && !m_project.folder().isEmpty();
    if (!canChange() || (access == Access::full && !isFullNow) || !m_guard.verifyCurrentProject() ||
        (m_turn.isRunning() && !m_guard.verifyRunProject()))
        return;
    m_approvals.commandRun = {};
    if (access == Access::ask)
        clearCommands();
    // Choosing the same mode again completes a grant that was given in part.
    if (access == m_approvals.access() && !chatOnlyEdits() && !projectEditsOnly())
        return;
    if (access == Access::ask && willInterrupt())
        m_ending.fail(u"Switched to Ask for approval. Continue to review commands before they run."_s);
    // The agent that the chat keeps was started with the mode of before.
    if (!m_turn.isRunning())
        m_turn.stop();
    set(access, access == Access::automatic);
    if (m_turn.isRunning())
        routeAgain();
}

void AccessMode::routeAgain()
{
    m_turn.runProject = m_project.permission();
    const QList<Approval> waiting = m_approvals.pending();
    m_approvals.setPending({});
    for (const Approval &approval : waiting)
        m_routing.route(approval);
}

void AccessMode::set(Access access, bool shellAllowed)
{
    m_approvals.setAccess(access);
    const QString path = m_project.path();
    if (access == Access::full || path.isEmpty())
        return;
    m_project.rememberFolder(path);
    auto &permissions = m_library.change().projectPermissions;
    if (const auto permission = permissions.find(path); permission != permissions.end()) {
        permission->automatic = access == Access::automatic;
        permission->shellAllowed = shellAllowed;
    }
    // What isn't safe on disk is not promised for the next start.
    if (!m_library.save() && m_library.isOpen() && access == Access::automatic && permissions.contains(path))
        m_library.change().projectPermissions[path].automatic = false;
    if (chatOnlyEdits())
        m_window.notify(u"Couldn’t save this folder. Edits are approved for this chat only."_s);
}

void AccessMode::clearCommands()
{
    m_approvals.commandRun = {};
    const ThreadInfo *chat = m_library.currentChat();
    const QString path = m_project.path();
    if (path.isEmpty())
        return;
    if (chat && m_library.content().projectPermissions.contains(path))
        m_library.change().projectPermissions[path].commandsByChat.remove(chat->id);
    m_library.saveSoon();
}

bool AccessMode::canChange() const
{
    return !m_turn.isRunning() ||
           (!m_turn.scheduledRun && !m_turn.inBackground() && m_approvals.access() != Access::full);
}

bool AccessMode::chatOnlyEdits() const
{
    return m_approvals.access() == Access::automatic && !m_project.folder().isEmpty() &&
           !m_routing.remembersProjectEdits();
}

bool AccessMode::projectEditsOnly() const
{
    return m_approvals.access() == Access::automatic && m_routing.remembersProjectEdits() &&
           !m_library.content().projectPermissions.value(m_project.path()).shellAllowed.value_or(false);
}

bool AccessMode::willInterrupt() const
{
    return m_turn.isRunning() && m_turn.agent() && m_turn.agent()->access() == Access::automatic;
}

QString AccessMode::commandLabel() const
{
    if (m_turn.isRunning() && m_approvals.commandRun == m_turn.run())
        return u"All commands this turn"_s;
    const qsizetype count = m_routing.allowedCommands().size();
    if (count == 0)
        return {};
    return count == 1 ? u"1 command allowed"_s : u"%1 commands allowed"_s.arg(count);
}
