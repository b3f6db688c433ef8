#pragma once

#include "base/Scope.h"
#include "engine/agent/AgentMessage.h"
#include "engine/agent/AgentTimeouts.h"

#include <QSet>

#include <functional>

class PermissionRequests;
class WorkerPermissions;

/// Notices that the agent says nothing any more: it may wait for a permission that never reached the user, a long
/// command may be running, or it has failed, which the listener hears.
class SilenceWatch
{
public:
    SilenceWatch(PermissionRequests &requests, const AgentTimeouts &timeouts, ProblemListener &listener)
        : m_requests(requests)
        , m_timeouts(timeouts)
        , m_work(listener)
    {
    }

    void take(const ToolUpdate &update);
    /// From here on a command runs, also one that the agent has not announced.
    void noteAllowed(const Approval &approval);
    /// The tool calls of the commands that run now.
    const QSet<QString> &activeCommands() const { return m_commands; }
    /// There was a sign of life: the silence begins anew. While the user is asked nothing is watched.
    void restart(const WorkerPermissions &agent, const QString &session);
    void stop();

    /// While it holds, the watch goes on as it does for a running command.
    std::function<bool()> isWaitingForModel = [] { return false; };

private:
    Task<> watch(const WorkerPermissions *agent, QString session);
    Task<bool> isBusy(const WorkerPermissions *agent, QString session);

    PermissionRequests &m_requests;
    const AgentTimeouts m_timeouts;
    QSet<QString> m_commands;
    Scope m_work;
};
