#pragma once

#include "base/Scope.h"
#include "base/Timing.h"
#include "engine/shipping/ShipRequest.h"

#include <QUrl>

#include <functional>

class Relay;
class ToolPrompts;
struct Core;
struct DestinationQuestion;
struct ShipOperation;
struct ThreadInfo;

/// Commits, pushes and deploys for the user or the agent: one request at a time, and only what the user has confirmed.
///
/// The preparation and the card end with whoever has asked. What is confirmed runs to its end, also after Stop.
class Shipping : public QObject
{
    Q_OBJECT

public:
    Shipping(Core &core, ToolPrompts &prompts);

    /// Carries out a typed request as a run of its own, without the agent. The chat ends with an empty reply, into
    /// which the outcome is written.
    void runDirect(const ShipRequest &request, const ThreadInfo &chat);
    /// What answers the agent's `brindlark-ship` in that folder.
    std::function<Task<QString>(QByteArray)> offeredTo(const Relay &relay, const QUrl &folder);

    bool shippingBusy() const { return !m_current.expired(); }
    /// The turn that runs is such a typed request.
    bool isTurn() const;

private:
    struct Shipment;

    Task<> answerTyped(ShipRequest request, QUrl folder);
    Task<QString> ship(ShipRequest request, const Relay *relay, QUrl folder);
    Task<ShipRequest> ask(std::shared_ptr<Shipment> shipment, DestinationQuestion question);
    Task<> confirm(std::shared_ptr<Shipment> shipment, ShipOperation operation);
    Task<> perform(std::shared_ptr<Shipment> shipment, ShipOperation operation);

    Core &m_core;
    ToolPrompts &m_prompts;
    /// Held by the task that has asked, and by the one that performs.
    std::weak_ptr<Shipment> m_current;
    Scope m_work;
};
