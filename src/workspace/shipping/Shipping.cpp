#include "workspace/shipping/Shipping.h"

#include "engine/git/GitRepository.h"
#include "engine/relay/Relay.h"
#include "engine/shipping/ShipOperation.h"
#include "workspace/core/Core.h"
#include "workspace/git/warningOfPrograms.h"
#include "workspace/tools/ToolPrompts.h"

#include <QPointer>
#include <QScopeGuard>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

static constexpr qsizetype mostOfferedAnswers = 6;

static const QString refused = u"Request declined or expired."_s;

/// One request, from its first check to its result.
struct Shipping::Shipment
{
    Core &core;
    /// Null for a typed request.
    const Relay *relay;
    QUrl folder;
    QUuid run = core.turn.run();
    /// For all questions and the confirmation together.
    BootClock::time_point deadline = BootClock::now() + 180s;

    /// Null once the task that has asked is gone.
    QPointer<Waiting> end = {};
    QString result = {};
    std::optional<Problem> failure = {};

    bool isRunning() const { return core.turn.run() == run && core.turn.isRunning(); }
    /// The user is looking at the chat and the project that have asked.
    bool valid() const
    {
        const bool isOfTurn =
            !relay || (core.turn.activeRelay() == relay && relay->chat().id == core.library.content().current);
        const bool isOnScreen = isRunning() && core.turn.takesRequests() && isOfTurn && !core.turn.scheduledRun() &&
                                !core.turn.inBackground() && core.project.folder() == folder;
        return isOnScreen && core.guard.verifyRunProject() && core.guard.verifyCurrentProject();
    }
    ToolRequest requestFor(const ToolPrompt::Content &prompt) const
    {
        ToolRequest request{.prompt = prompt, .until = deadline, .valid = [this] { return valid(); }};
        // It may have been allowed long ago, and still run.
        if (relay)
            request.prompt.detail.prepend(u"A command of the agent asks for this.\n"_s);
        else
            request.refusal = request.expiry = refused;
        return request;
    }
};

Shipping::Shipping(Core &core, ToolPrompts &prompts) : m_core(core), m_prompts(prompts), m_work(core.window)
{
    connect(&core.turn, &Turn::stopped, this, [this] { m_work.stop(u"typed"_s); });
}

void Shipping::runDirect(const ShipRequest &request, const ThreadInfo &chat)
{
    m_core.computer.revoke();
    m_core.turn.begin(chat.id, u"Checking project"_s);
    m_work.restart(u"typed"_s, answerTyped(request, chat.folder));
}

bool Shipping::isTurn() const
{
    const std::shared_ptr<Shipment> current = m_current.lock();
    return current && !current->relay && current->isRunning();
}

Task<> Shipping::answerTyped(ShipRequest request, QUrl folder)
{
    const QUuid run = m_core.turn.run();
    QString outcome;
    try {
        outcome = co_await ship(request, nullptr, folder);
    } catch (const Problem &problem) {
        outcome = problem.sentence();
    }
    // A check of the project can itself have stopped the run.
    if (run != m_core.turn.run())
        co_return;
    if (Line *reply = m_core.turn.changeReply())
        reply->text = outcome;
    m_core.turn.finish();
}

std::function<Task<QString>(QByteArray)> Shipping::offeredTo(const Relay &relay, const QUrl &folder)
{
    return [this, &relay, folder](const QByteArray &json) { return ship(ShipRequest::parse(json), &relay, folder); };
}

Task<QString> Shipping::ship(ShipRequest request, const Relay *relay, QUrl folder)
{
    const auto shipment = std::make_shared<Shipment>(m_core, relay, folder);
    if (!shipment->valid() || shippingBusy())
        throw Problem(u"Requires an active foreground project chat."_s);
    m_current = shipment;
    // The relay belongs to the core, so its calls end after the features when the program quits.
    const auto goOnWorking = qScopeGuard([&shipment, self = QPointer(this)] {
        if (self && shipment->isRunning())
            shipment->core.turn.setStatus(u"Working"_s);
    });
    const auto requireSameProject = [&shipment] {
        if (!shipment->valid())
            throw Problem(u"The active project changed."_s);
    };

    Waiting end;
    shipment->end = &end;
    while (true) {
        requireSameProject();
        const auto prepared = co_await ShipOperation::prepare(request, folder.toLocalFile());
        requireSameProject();
        if (const auto *operation = std::get_if<ShipOperation>(&prepared)) {
            co_await confirm(shipment, *operation);
            m_work.start(perform(shipment, *operation));
            break;
        }
        request = co_await ask(shipment, std::get<DestinationQuestion>(prepared));
    }
    co_await end;
    if (shipment->failure)
        throw *shipment->failure;
    co_return shipment->result;
}

Task<ShipRequest> Shipping::ask(std::shared_ptr<Shipment> shipment, DestinationQuestion question)
{
    m_core.turn.setStatus(u"Waiting for your answer"_s);
    const ToolRequest card = shipment->requestFor(
        {.title = u"Question"_s, .detail = question.prompt, .options = question.options.mid(0, mostOfferedAnswers)});
    const QString answer = co_await m_prompts.requestTool(card);
    co_return question.answering(answer.trimmed());
}

Task<> Shipping::confirm(std::shared_ptr<Shipment> shipment, ShipOperation operation)
{
    m_core.turn.setStatus(u"Waiting for approval"_s);
    if (operation.runsHooks) {
        const QString warning = co_await warningOfPrograms(m_core, GitRepository(shipment->folder.toLocalFile()));
        operation.detail += warning.isEmpty() ? warning : u'\n' + warning;
    }
    const ToolRequest card = shipment->requestFor({.title = operation.label + u'?',
        .detail = operation.detail,
        .options = QStringList{operation.label, u"Cancel"_s},
        .review = ToolPrompt::Review{operation.label, operation.files}});
    const QString answer = co_await m_prompts.requestTool(card);
    if (answer != operation.label || !shipment->valid())
        throw Problem(refused);
    m_core.turn.setStatus(u"Working"_s);
}

Task<> Shipping::perform(std::shared_ptr<Shipment> shipment, ShipOperation operation)
{
    try {
        shipment->result = co_await operation.perform();
    } catch (const Problem &problem) {
        shipment->failure = problem;
    }
    m_core.project.touchFiles();
    // After Stop nothing is written into the chat any more, so whoever has stopped it learns it here.
    if (shipment->end)
        shipment->end->wake();
    else if (shipment->failure)
        m_core.window.warn(shipment->failure->sentence());
    else
        m_core.window.notify(shipment->result);
}
