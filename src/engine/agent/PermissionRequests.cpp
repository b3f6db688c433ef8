#include "engine/agent/PermissionRequests.h"

#include "base/Timing.h"
#include "engine/agent/WorkerPermissions.h"

#include <QTimer>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

// The agent names a command's folder within 5 ms.
static constexpr auto longestHold = 500ms;

void PermissionRequests::setList(const WorkerPermissions *list, const QString &session)
{
    m_list = list;
    m_session = session;
}

void PermissionRequests::forgetAll()
{
    m_work.stop();
    m_commandFolders.clear();
    m_held.clear();
    for (const QString &callID : m_waiting.values())
        cancel(callID);
    m_isRefused = false;
    m_recovered.reset();
    m_double.reset();
    m_decided.clear();
}

// The agent sends no other request before it has an answer to this one, not even in its next turn.
void PermissionRequests::cancel(const QString &callID)
{
    for (const qint64 request : m_waiting.keys(callID)) {
        m_waiting.remove(request);
        if (request >= 0)
            emit answered(request, {});
    }
}

// ---- Arriving

void PermissionRequests::take(const PermissionRequest &request)
{
    const Approval &approval = request.approval;
    if (approval.allow.isEmpty() || m_isRefused) {
        emit answered(approval.id, {});
        return;
    }
    if (m_recovered && m_recovered->callID == approval.callID && m_recovered->inputKey == approval.inputKey) {
        m_double = approval.id;
        m_waiting.insert(approval.id, approval.callID);
        return;
    }
    m_waiting.insert(approval.id, approval.callID);
    m_work.stop(approval.callID);
    m_decided.remove(approval.callID);
    if (approval.kind != u"execute"_s || approval.callID.isEmpty()) {
        emit arrived(approval);
        return;
    }
    m_held.insert(approval.callID, approval);
    if (m_commandFolders.contains(approval.callID))
        showHeld(approval.callID);
    else
        QTimer::singleShot(longestHold, this, [this, id = approval.callID] { showHeld(id); });
}

void PermissionRequests::showHeld(const QString &callID)
{
    const auto held = m_held.constFind(callID);
    if (held == m_held.cend())
        return;
    Approval approval = *held;
    m_held.erase(held);
    approval.setCommandFolder(m_commandFolders.value(callID), m_folder);
    emit arrived(approval);
}

void PermissionRequests::take(const ToolUpdate &update)
{
    if (!update.commandFolder.isEmpty()) {
        m_commandFolders.insert(update.callID, update.commandFolder);
        showHeld(update.callID);
    }
    if (update.state == ToolUpdate::State::running || update.callID.isEmpty())
        return;
    m_commandFolders.remove(update.callID);
    m_held.remove(update.callID);
    cancel(update.callID);
    m_decided.remove(update.callID);
    m_work.stop(update.callID);
}

Task<bool> PermissionRequests::findInList()
{
    std::optional<Approval> found;
    try {
        if (m_list)
            found = co_await m_list->waiting(m_session);
    } catch (const WorkerPermissions::Ambiguous &) {
        if (!areWaiting())
            throw;
    } catch (const Problem &) {
        // The agent did not answer. There will be another look.
    }
    if (!found || areWaiting())
        co_return false;
    if (m_decided.contains(found->callID))
        throw Problem(u"OpenCode did not accept the permission decision. Continue to check the remaining work."_s);
    found->setCommandFolder(m_commandFolders.value(found->callID), m_folder);
    m_recovered = found;
    m_waiting.insert(found->id, found->callID);
    emit arrived(*found);
    co_return true;
}

// ---- Deciding

void PermissionRequests::decide(const Approval &approval, bool yes)
{
    m_isRefused = m_isRefused || !yes;
    answer(approval, yes);
}

void PermissionRequests::answer(const Approval &approval, bool yes)
{
    std::optional<qint64> request = approval.id;
    if (!approval.workerRequest.isEmpty()) {
        request = std::exchange(m_double, std::nullopt);
        m_recovered.reset();
        m_waiting.remove(approval.id);
    }
    if (request && m_waiting.remove(*request))
        emit answered(*request, yes ? approval.allow : approval.deny);
    if (!m_list || approval.callID.isEmpty() || approval.inputKey.isEmpty())
        return;
    // The answer normally empties the agent's list as well.
    m_decided.insert(approval.callID);
    m_work.restart(approval.callID, settle(approval, yes, request ? m_timeouts.answer : 0ms));
}

Task<> PermissionRequests::settle(Approval approval, bool yes, std::chrono::milliseconds pause)
{
    co_await delay(pause);
    try {
        co_await m_list->reconcile(m_session, approval, yes, isValid);
    } catch (const Problem &) {
        // SilenceWatch finds what the agent has not taken.
    }
}
