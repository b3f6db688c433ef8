#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/agent/AgentMessage.h"
#include "engine/agent/AgentTimeouts.h"

#include <QHash>
#include <QObject>
#include <QSet>

#include <functional>
#include <optional>

class WorkerPermissions;

/// The requests for permission in one conversation, from their arrival until the agent has taken the answer.
class PermissionRequests : public QObject
{
    Q_OBJECT

public:
    /// The folder is canonical.
    PermissionRequests(const QString &folder, const AgentTimeouts &timeouts, ProblemListener &listener)
        : m_folder(folder)
        , m_timeouts(timeouts)
        , m_work(listener)
    {
    }

    /// The agent's own list, in which a request can be left behind.
    void setList(const WorkerPermissions *list, const QString &session);
    /// Asked right before a decision is written into the list.
    std::function<bool()> isValid;

    void take(const PermissionRequest &request);
    /// Tells where a command will run, which its request doesn't say, or that the call needs no permission any more.
    void take(const ToolUpdate &update);
    /// A refusal ends the agent's turn.
    void decide(const Approval &approval, bool yes);
    /// Refuses in the program's own name, and the agent goes on.
    void refuse(const Approval &approval) { answer(approval, false); }
    /// Shows a request that waits in the agent's list and never arrived. False when there is none. Throws a Problem
    /// when that can't be settled.
    Task<bool> findInList();

    /// The user, or a standing grant, has not answered yet.
    bool areWaiting() const { return !m_waiting.isEmpty(); }
    /// The prompt has ended, and with it all requests.
    void forgetAll();

signals:
    void arrived(const Approval &approval);
    /// What the agent is told: one of the options it offered, or an empty one for a cancelled request.
    void answered(qint64 request, const QString &option);

private:
    void showHeld(const QString &callID);
    void cancel(const QString &callID);
    void answer(const Approval &approval, bool yes);
    Task<> settle(Approval approval, bool yes, std::chrono::milliseconds pause);

    const QString m_folder;
    const AgentTimeouts m_timeouts;
    const WorkerPermissions *m_list = nullptr;
    QString m_session;

    /// By tool call: where commands run, and requests for which that is not known yet.
    QHash<QString, QString> m_commandFolders;
    QHash<QString, Approval> m_held;
    /// The requests that have no answer yet, each with its tool call.
    QHash<qint64, QString> m_waiting;
    /// A refusal ends the turn: what the agent asks for after it has no meaning.
    bool m_isRefused = false;
    /// A request from the list, and the same one when it arrives late.
    std::optional<Approval> m_recovered;
    std::optional<qint64> m_double;
    /// The tool calls that were decided.
    QSet<QString> m_decided;
    Scope m_work;
};
