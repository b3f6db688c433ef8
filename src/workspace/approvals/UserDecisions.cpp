#include "workspace/approvals/UserDecisions.h"

#include "platform/Crypto.h"
#include "workspace/approvals/AccessMode.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/composer/Composer.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/projects/ProjectGuard.h"
#include "workspace/turn/Turn.h"
#include "workspace/window/WindowState.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

UserDecisions::UserDecisions(LibraryState &library, WindowState &window, Approvals &approvals, CurrentProject &project,
    Turn &turn, Composer &composer, ProjectGuard &guard, ApprovalRouting &routing, AccessMode &mode)
    : m_library(library)
    , m_window(window)
    , m_approvals(approvals)
    , m_project(project)
    , m_turn(turn)
    , m_composer(composer)
    , m_guard(guard)
    , m_routing(routing)
    , m_mode(mode)
{
}

const Approval *UserDecisions::shown(const QUuid &token) const
{
    const QList<Approval> &pending = m_approvals.pending();
    return pending.isEmpty() || pending.first().token != token ? nullptr : &pending.first();
}

bool UserDecisions::areProjectsValid()
{
    return m_guard.verifyRunProject() && m_guard.verifyCurrentProject();
}

void UserDecisions::decide(const QUuid &token, bool yes, EditScope scope)
{
    const Approval *request = shown(token);
    if (!request || m_turn.inBackground())
        return;
    const Approval approval = *request;
    if (yes)
        allow(approval, scope);
    else
        deny(approval);
}

void UserDecisions::allow(const Approval &approval, EditScope scope)
{
    const bool widens = approval.projectEdit && scope != once;
    if (!areProjectsValid() || (widens && m_approvals.access() == Access::ask && !widenEdits(scope)))
        return;
    m_routing.approvePending([&](const Approval &other) { return other.token == approval.token; });
    if (widens && m_approvals.access() == Access::automatic)
        m_routing.approvePending(&Approval::canAutoEdit);
    m_turn.setStatus(u"Working"_s);
    emit m_composer.focusRequested();
}

// False when the project on the screen is not that of the chat.
bool UserDecisions::widenEdits(EditScope scope)
{
    const ThreadInfo *current = m_library.currentChat();
    if (scope == project && (m_project.folder().isEmpty() || !current || current->folder != m_project.folder()))
        return false;
    // Somebody watches now.
    m_turn.scheduledRun = false;
    if (scope == chat) {
        m_approvals.setAccess(Access::automatic);
        m_window.notify(u"Edits approved for this chat"_s);
        return true;
    }
    m_mode.set(Access::automatic, false);
    if (m_routing.remembersProjectEdits()) {
        m_turn.runProject = m_library.content().projectPermissions.value(m_project.path());
        m_window.notify(u"Edits approved across chats in "_s + QFileInfo(m_project.path()).fileName());
    }
    return true;
}

void UserDecisions::deny(const Approval &approval)
{
    using Outcome = Line::Step::Outcome;
    if (Line *reply = m_turn.changeReply())
        reply->deniedKind = approval.kind;
    m_turn.markTool(approval.callID, approval.kind == u"execute" ? Outcome::commandDenied
                                     : approval.kind == u"edit"  ? Outcome::editDenied
                                                                 : Outcome::denied);
    m_routing.refuse(approval, u"Denied · "_s);
    m_turn.setStatus(u"Request denied"_s);
    emit m_composer.focusRequested();
}

bool UserDecisions::canGrantCommands(const QUuid &token) const
{
    const Approval *approval = shown(token);
    const ThreadInfo *current = m_library.currentChat();
    return approval && !approval->commandKey.isEmpty() && !m_turn.scheduledRun && m_turn.isRunning() &&
           !m_turn.inBackground() && current && current->folder == m_project.folder();
}

void UserDecisions::allowCommands(const QUuid &token, CommandScope scope)
{
    if (!canGrantCommands(token))
        return;
    const Approval approval = *shown(token);
    if (!areProjectsValid() || (scope == command && !rememberCommand(approval)))
        return;
    if (scope == turn)
        m_approvals.commandRun = m_turn.run();
    m_routing.approvePending([this](const Approval &other) { return m_routing.allowsCommand(other); });
    m_turn.setStatus(u"Working"_s);
    emit m_composer.focusRequested();
}

bool UserDecisions::rememberCommand(const Approval &approval)
{
    const QString path = m_project.path();
    m_project.rememberFolder(path);
    auto &permissions = m_library.change().projectPermissions;
    const auto permission = permissions.find(path);
    if (permission == permissions.end()) {
        m_window.notify(u"Couldn’t remember this command. Check the project folder."_s);
        return false;
    }
    permission->commandsByChat[m_library.content().current].insert(Crypto::sha256(approval.commandKey));
    if (!m_library.save() && m_library.isOpen())
        m_window.notify(u"Command allowed until Brindlark closes. Couldn’t save it."_s);
    return true;
}
