#include "workspace/approvals/ApprovalRouting.h"

#include "engine/agent/Agent.h"
#include "engine/turn/ApprovalRuling.h"
#include "platform/Crypto.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/projects/ProjectGuard.h"
#include "workspace/turn/Turn.h"

using namespace Qt::StringLiterals;

ApprovalRouting::ApprovalRouting(
    LibraryState &library, Approvals &approvals, CurrentProject &project, Turn &turn, ProjectGuard &guard)
    : m_library(library)
    , m_approvals(approvals)
    , m_project(project)
    , m_turn(turn)
    , m_guard(guard)
{
}

void ApprovalRouting::route(const Approval &approval)
{
    // A refusal ends the agent's turn, and with it everything else that it was about to ask. Those requests still
    // arrive.
    if (!m_turn.isRunning() || m_refusedRun == m_turn.run()) {
        if (m_turn.agent())
            m_turn.agent()->decide(approval, false);
        return;
    }
    const ThreadInfo *chat = m_turn.workingChat();
    if (!m_guard.verifyRunProject() || !chat)
        return;

    const QString folder = chat->folder.toLocalFile();
    const StandingGrants grants{
        .command = allowsCommand(approval),
        .edits = approvesEdits(folder),
        .everything = automaticRun(folder),
    };
    const ApprovalRuling ruling = ruleOn(approval, grants);
    const QUuid run = m_turn.run();
    if (ruling == ApprovalRuling::refuse) {
        if (Line *reply = m_turn.changeReply())
            reply->deniedKind = u"blocked"_s;
        m_turn.markTool(approval.callID, Line::Step::Outcome::denied);
        refuse(approval, u"Blocked by sandbox · "_s);
    } else if (ruling == ApprovalRuling::allow && (m_turn.inBackground() || m_guard.verifyCurrentProject())) {
        allow(approval, approval.projectEdit ? u"Approved edit · "_s : u"Allowed · "_s);
    } else if (run == m_turn.run()) {
        // Also while the project waits to be reconnected: the agent would wait for its answer for ever.
        m_approvals.setPending(m_approvals.pending() + QList{approval});
    }
}

void ApprovalRouting::forget(const QString &callID)
{
    QList<Approval> pending = m_approvals.pending();
    if (pending.removeIf([&](const Approval &approval) { return approval.callID == callID; }) > 0)
        m_approvals.setPending(pending);
}

void ApprovalRouting::allow(const Approval &approval, const QString &note)
{
    m_turn.record(note + approval.title);
    if (m_turn.agent())
        m_turn.agent()->decide(approval, true);
}

void ApprovalRouting::refuse(const Approval &approval, const QString &note)
{
    m_refusedRun = m_turn.run();
    m_turn.record(note + approval.title);
    QList<Approval> refused{approval};
    for (const Approval &other : m_approvals.pending()) {
        if (other.token == approval.token)
            continue;
        m_turn.markTool(other.callID, Line::Step::Outcome::stopped);
        refused.append(other);
    }
    m_approvals.setPending({});
    for (const Approval &request : refused) {
        if (m_turn.agent())
            m_turn.agent()->decide(request, false);
    }
}

void ApprovalRouting::approvePending(const std::function<bool(const Approval &)> &test)
{
    QList<Approval> allowed, pending;
    for (const Approval &approval : m_approvals.pending())
        (test(approval) ? allowed : pending).append(approval);
    m_approvals.setPending(pending);
    for (const Approval &approval : allowed)
        allow(approval, u"Allowed · "_s);
}

// In the background the mode on the screen is another chat's.
bool ApprovalRouting::approvesEdits(const QString &folder) const
{
    if (m_turn.scheduledRun)
        return false;
    if (!m_turn.inBackground())
        return m_approvals.access() == Access::automatic;
    return m_turn.runProject && m_turn.runProject->automatic &&
           m_library.content().projectPermissions.value(folder).automatic;
}

// Both must hold, so that taking the grant back stops a turn that has begun with it.
bool ApprovalRouting::automaticRun(const QString &folder) const
{
    const auto allowsAll = [](const ProjectPermission &project) {
        return project.automatic && project.shellAllowed.value_or(false);
    };
    return !m_turn.scheduledRun && m_turn.runProject && allowsAll(*m_turn.runProject) &&
           allowsAll(m_library.content().projectPermissions.value(folder));
}

bool ApprovalRouting::allowsCommand(const Approval &approval) const
{
    if (m_turn.scheduledRun || m_turn.inBackground() || approval.commandKey.isEmpty())
        return false;
    return m_approvals.commandRun == m_turn.run() || allowedCommands().contains(Crypto::sha256(approval.commandKey));
}

QSet<QByteArray> ApprovalRouting::allowedCommands() const
{
    const ThreadInfo *chat = m_library.currentChat();
    if (m_project.needsReconnect() || m_project.folderCheckPending() || !chat || m_project.folder() != chat->folder)
        return {};
    return m_library.content().projectPermissions.value(m_project.path()).commandsByChat.value(chat->id);
}

bool ApprovalRouting::remembersProjectEdits() const
{
    return m_library.content().projectPermissions.value(m_project.path()).automatic;
}
