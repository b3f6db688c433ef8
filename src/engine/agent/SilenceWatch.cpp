#include "engine/agent/SilenceWatch.h"

#include "base/Timing.h"
#include "engine/agent/PermissionRequests.h"
#include "engine/agent/WorkerPermissions.h"

using namespace Qt::StringLiterals;

void SilenceWatch::take(const ToolUpdate &update)
{
    if (update.callID.isEmpty())
        return;
    if (update.state != ToolUpdate::State::running)
        m_commands.remove(update.callID);
    else if (update.isCommand)
        m_commands.insert(update.callID);
}

void SilenceWatch::noteAllowed(const Approval &approval)
{
    if (approval.kind == u"execute"_s && !approval.callID.isEmpty())
        m_commands.insert(approval.callID);
}

void SilenceWatch::restart(const WorkerPermissions &agent, const QString &session)
{
    m_work.stop();
    if (!m_requests.areWaiting())
        m_work.start(watch(&agent, session));
}

void SilenceWatch::stop()
{
    m_work.stop();
    m_commands.clear();
}

Task<> SilenceWatch::watch(const WorkerPermissions *agent, QString session)
{
    for (const std::chrono::milliseconds silence : m_timeouts.silences) {
        co_await delay(silence);
        if (co_await m_requests.findInList())
            co_return; // The answer begins a new watch.
    }
    while (!m_commands.isEmpty() || isWaitingForModel()) {
        if (!co_await isBusy(agent, session))
            break;
        co_await delay(m_timeouts.command);
        if (co_await m_requests.findInList())
            co_return;
    }
    throw Problem(u"The agent stopped responding. Continue to check the project and finish the remaining work."_s);
}

// One "no" can be a moment between two steps.
Task<bool> SilenceWatch::isBusy(const WorkerPermissions *agent, QString session)
{
    for (int question = 1; question <= 3; ++question) {
        if (question > 1)
            co_await delay(m_timeouts.answer);
        try {
            if (co_await agent->isBusy(session))
                co_return true;
        } catch (const Problem &) {
            // No answer counts as a "no".
        }
    }
    co_return false;
}
