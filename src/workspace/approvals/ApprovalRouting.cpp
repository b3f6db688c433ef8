#include "workspace/approvals/ApprovalRouting.h"

#include "engine/agent/Agent.h"
#include "engine/turn/ApprovalRuling.h"
#include "platform/Crypto.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

ApprovalRouting::ApprovalRouting(Core &core) : m_core(core) {}

void ApprovalRouting::route(const Approval &approval)
{
    if (!m_core.turn.takesRequests()) {
        if (m_core.turn.agent())
            m_core.turn.agent()->decide(approval, false);
        return;
    }
    const ThreadInfo *chat = m_core.turn.workingChat();
    if (!m_core.guard.verifyRunProject() || !chat)
        return;

    const QString folder = chat->folder.toLocalFile();
    const StandingGrants grants{
        .command = allowsCommand(approval),
        .edits = approvesEdits(folder),
        .everything = automaticRun(folder),
    };
    const ApprovalRuling ruling = ruleOn(approval, grants);
    const QUuid run = m_core.turn.run();
    Agent *agent = m_core.turn.agent();
    // An agent that was started to ask ends its turn after a refusal, so there only the user refuses.
    if (ruling == ApprovalRuling::refuse && agent && agent->access() == Access::automatic) {
        noteBlocked(approval.callID, approval.title);
        agent->refuse(approval);
    } else if (ruling == ApprovalRuling::allow && (m_core.turn.inBackground() || m_core.guard.verifyCurrentProject())) {
        allow(approval, approval.projectEdit ? u"Approved edit · "_s : u"Allowed · "_s);
    } else if (run == m_core.turn.run()) {
        // Also while the project waits to be reconnected: the agent would wait for its answer for ever.
        m_core.approvals.setPending(m_core.approvals.pending() + QList{approval});
    }
}

void ApprovalRouting::forget(const QString &callID)
{
    QList<Approval> pending = m_core.approvals.pending();
    if (pending.removeIf([&](const Approval &approval) { return approval.callID == callID; }) > 0)
        m_core.approvals.setPending(pending);
}

void ApprovalRouting::allow(const Approval &approval, const QString &note)
{
    if (m_core.turn.agent() && !m_core.turn.agent()->decide(approval, true))
        m_core.turn.markTool(approval.callID, Line::Step::Outcome::stopped);
    else
        m_core.turn.record(note + approval.title);
}

void ApprovalRouting::noteBlocked(const QString &callID, const QString &title)
{
    if (Line *reply = m_core.turn.changeReply())
        reply->deniedKind = u"blocked"_s;
    m_core.turn.markTool(callID, Line::Step::Outcome::denied);
    m_core.turn.record(u"Blocked by sandbox · "_s + title);
}

void ApprovalRouting::refuse(const Approval &approval, const QString &note)
{
    m_core.turn.noteRefusal();
    m_core.turn.record(note + approval.title);
    QList<Approval> refused{approval};
    for (const Approval &other : m_core.approvals.pending()) {
        if (other.token == approval.token)
            continue;
        m_core.turn.markTool(other.callID, Line::Step::Outcome::stopped);
        refused.append(other);
    }
    m_core.approvals.setPending({});
    for (const Approval &request : refused) {
        if (m_core.turn.agent())
            m_core.turn.agent()->decide(request, false);
    }
}

void ApprovalRouting::approvePending(const std::function<bool(const Approval &)> &test)
{
    QList<Approval> allowed, pending;
    for (const Approval &approval : m_core.approvals.pending())
        (test(approval) ? allowed : pending).append(approval);
    m_core.approvals.setPending(pending);
    for (const Approval &approval : allowed)
        allow(approval, u"Allowed · "_s);
}

// In the background the mode on the screen is another chat's.
bool ApprovalRouting::approvesEdits(const QString &folder) const
{
    if (m_core.turn.scheduledRun())
        return false;
    if (!m_core.turn.inBackground())
        return m_core.approvals.access() == Access::automatic;
    return m_core.turn.runProject() && m_core.turn.runProject()->automatic &&
           m_core.library.content().projectPermissions.value(folder).automatic;
}

// Both must hold, so that taking the grant back stops a turn that has begun with it.
bool ApprovalRouting::automaticRun(const QString &folder) const
{
    const auto allowsAll = [](const ProjectPermission &project) {
        return project.automatic && project.shellAllowed.value_or(false);
    };
    const bool isGranted = m_core.turn.isRunning() ? m_core.turn.runProject() && allowsAll(*m_core.turn.runProject())
                                                   : m_core.approvals.access() == Access::automatic;
    return !m_core.turn.scheduledRun() && isGranted &&
           allowsAll(m_core.library.content().projectPermissions.value(folder));
}

bool ApprovalRouting::allowsCommand(const Approval &approval) const
{
    if (m_core.turn.scheduledRun() || m_core.turn.inBackground() || approval.commandKey.isEmpty())
        return false;
    return approval.asksItself() || m_core.approvals.commandRun() == m_core.turn.run() ||
           allowedCommands().contains(Crypto::sha256(approval.commandKey));
}

QSet<QByteArray> ApprovalRouting::allowedCommands() const
{
    const ThreadInfo *chat = m_core.library.currentChat();
    if (m_core.project.needsReconnect() || m_core.project.folderCheckPending() || !chat ||
        m_core.project.folder() != chat->folder)
        return {};
    return m_core.library.content().projectPermissions.value(m_core.project.path()).commandsByChat.value(chat->id);
}

bool ApprovalRouting::remembersProjectEdits() const
{
    return m_core.library.content().projectPermissions.value(m_core.project.path()).automatic;
}
