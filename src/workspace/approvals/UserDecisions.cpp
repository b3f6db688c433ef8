#include "workspace/approvals/UserDecisions.h"

#include "platform/Crypto.h"
#include "workspace/approvals/AccessMode.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/core/Core.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

UserDecisions::UserDecisions(Core &core, ApprovalRouting &routing, AccessMode &mode)
    : m_core(core)
    , m_routing(routing)
    , m_mode(mode)
{
}

const Approval *UserDecisions::shown(const QUuid &token) const
{
    const QList<Approval> &pending = m_core.approvals.pending();
    return pending.isEmpty() || pending.first().token != token ? nullptr : &pending.first();
}

bool UserDecisions::areProjectsValid()
{
    return m_core.guard.verifyRunProject() && m_core.guard.verifyCurrentProject();
}

void UserDecisions::decide(const QUuid &token, bool yes, EditScope scope)
{
    const Approval *request = shown(token);
    if (!request || m_core.turn.inBackground())
        return;
    const Approval approval = *request;
    if (yes)
        allow(approval, scope);
    else
        deny(approval);
}

void UserDecisions::allow(const Approval &approval, EditScope scope)
{
    const bool widens = approval.projectEdit && scope != EditScope::once;
    if (!areProjectsValid() || (widens && m_core.approvals.access() == Access::ask && !widenEdits(scope)))
        return;
    m_routing.approvePending([&](const Approval &other) { return other.token == approval.token; });
    if (widens && m_core.approvals.access() == Access::automatic)
        m_routing.approvePending(&Approval::canAutoEdit);
    m_core.turn.setStatus(u"Working"_s);
    m_core.composer.requestFocus();
}

// False when the project on the screen is not that of the chat.
bool UserDecisions::widenEdits(EditScope scope)
{
    const ThreadInfo *current = m_core.library.currentChat();
    if (scope == EditScope::project &&
        (m_core.project.folder().isEmpty() || !current || current->folder != m_core.project.folder()))
        return false;
    // Somebody watches now.
    m_core.turn.setScheduledRun(false);
    if (scope == EditScope::chat) {
        m_core.approvals.setAccess(Access::automatic);
        m_core.window.notify(u"Edits approved for this chat"_s);
        return true;
    }
    m_mode.set(Access::automatic, false);
    if (m_routing.remembersProjectEdits()) {
        m_core.turn.setRunProject(m_core.library.content().projectPermissions.value(m_core.project.path()));
        m_core.window.notify(u"Edits approved across chats in "_s + QFileInfo(m_core.project.path()).fileName());
    }
    return true;
}

void UserDecisions::deny(const Approval &approval)
{
    using Outcome = Line::Step::Outcome;
    if (Line *reply = m_core.turn.changeReply())
        reply->deniedKind = approval.kind;
    m_core.turn.markTool(approval.callID, approval.kind == u"execute" ? Outcome::commandDenied
                                          : approval.kind == u"edit"  ? Outcome::editDenied
                                                                      : Outcome::denied);
    m_routing.refuse(approval, u"Denied · "_s);
    m_core.turn.setStatus(u"Request denied"_s);
    m_core.composer.requestFocus();
}

bool UserDecisions::canGrantCommands(const QUuid &token) const
{
    const Approval *approval = shown(token);
    const ThreadInfo *current = m_core.library.currentChat();
    return approval && !approval->commandKey.isEmpty() && !m_core.turn.scheduledRun() && m_core.turn.isRunning() &&
           !m_core.turn.inBackground() && current && current->folder == m_core.project.folder();
}

void UserDecisions::allowCommands(const QUuid &token, CommandScope scope)
{
    if (!canGrantCommands(token))
        return;
    const Approval approval = *shown(token);
    if (!areProjectsValid() || (scope == CommandScope::command && !rememberCommand(approval)))
        return;
    if (scope == CommandScope::turn)
        m_core.approvals.setCommandRun(m_core.turn.run());
    m_routing.approvePending([this](const Approval &other) { return m_routing.allowsCommand(other); });
    m_core.turn.setStatus(u"Working"_s);
    m_core.composer.requestFocus();
}

bool UserDecisions::rememberCommand(const Approval &approval)
{
    const QString path = m_core.project.path();
    m_core.project.rememberFolder(path);
    auto &permissions = m_core.library.change().projectPermissions;
    const auto permission = permissions.find(path);
    if (permission == permissions.end()) {
        m_core.window.warn(u"Couldn’t remember this command. Check the project folder."_s);
        return false;
    }
    permission->commandsByChat[m_core.library.content().current].insert(Crypto::sha256(approval.commandKey));
    if (!m_core.library.save() && m_core.library.isOpen())
        m_core.window.warn(u"Command allowed until Brindlark closes. Couldn’t save it."_s);
    return true;
}
