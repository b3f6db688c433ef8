#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/agent/Access.h"
#include "engine/library/ThreadInfo.h"
#include "engine/models/ChatModel.h"

#include <QObject>

class Agent;
class AgentEvents;
class ApprovalRouting;
class Relay;
class Shipping;
class TurnTools;
class WindowSharing;
struct Core;

/// A request on its way to the agent.
struct TurnRequest
{
    /// As it was before the request.
    ThreadInfo chat;
    QString prompt;
    ChatModel model = ChatModel::privateAI;
    Effort effort = firstEffort;
    bool fullAccess = false;
};

/// Begins a turn: makes sure that the account may ask, and gives the request to the chat's agent or to a new one.
class TurnLaunch : public QObject, private ProblemListener
{
    Q_OBJECT

public:
    TurnLaunch(Core &core, ApprovalRouting &routing, AgentEvents &events, TurnTools &tools, WindowSharing &sharing,
        Shipping &shipping);

    /// The request is already the last one of its chat.
    void launch(const TurnRequest &request);
    /// Starts the agent for a request that may follow, as the chat keeps it between two turns. Until then it can ask
    /// nothing, and nobody hears of a failure. Does nothing while one is being started.
    void prepare(const TurnRequest &request);

    /// The turn's status until the agent has the request.
    static constexpr QLatin1StringView connecting{"Connecting to DeepSeek"};

signals:
    /// Just before the turn begins.
    void launched(const QUuid &chat, ChatModel model);

private:
    void hear(const Problem &problem) override;
    Task<> answer(TurnRequest request);
    Task<> startAhead(TurnRequest request);
    Access accessOf(const TurnRequest &request) const;
    bool canAskAgain(const TurnRequest &request) const;
    Task<> startAgent(TurnRequest request);
    void join(Agent &agent, Relay &relay);
    void noteResponse(const QString &token, int status, const std::optional<QString> &retryAfter);

    Core &m_core;
    ApprovalRouting &m_routing;
    AgentEvents &m_events;
    TurnTools &m_tools;
    WindowSharing &m_sharing;
    Shipping &m_shipping;
    /// The last reply of the chat's agent. It has not heard what was said after it, as typed commits are.
    QUuid m_lastReply;
    /// Where the chat's agent works.
    quint64 m_disk = 0;
    bool m_isPreparing = false;
    Scope m_work;
};
