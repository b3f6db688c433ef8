#include "workspace/sending/TurnLaunch.h"

#include "base/inBackground.h"
#include "base/Timing.h"
#include "engine/agent/Agent.h"
#include "engine/prompts/ProjectContext.h"
#include "engine/prompts/PromptCatalog.h"
#include "engine/relay/Relay.h"
#include "engine/turn/TurnContext.h"
#include "platform/lookBriefly.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/computer/WindowSharing.h"
#include "workspace/core/Core.h"
#include "workspace/preview/BrowserCheck.h"
#include "workspace/sending/AgentEvents.h"
#include "workspace/shipping/Shipping.h"
#include "workspace/tools/TurnTools.h"

#include <QDir>
#include <QFile>
#include <QScopedValueRollback>

#include <sys/stat.h>

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

TurnLaunch::TurnLaunch(Core &core, ApprovalRouting &routing, AgentEvents &events, TurnTools &tools,
    WindowSharing &sharing, Shipping &shipping)
    : m_core(core)
    , m_routing(routing)
    , m_events(events)
    , m_tools(tools)
    , m_sharing(sharing)
    , m_shipping(shipping)
    , m_work(*this)
{
    connect(&core.turn, &Turn::stopped, this, [this] { m_work.stop(); });
}

void TurnLaunch::launch(const TurnRequest &request)
{
    emit launched(request.chat.id, request.model);
    m_core.turn.begin(request.chat.id, connecting);
    m_work.restart(u"turn"_s, answer(request));
}

void TurnLaunch::hear(const Problem &problem)
{
    m_core.ending.fail(problem.sentence());
}

Task<> TurnLaunch::answer(TurnRequest request)
{
    const Account account = co_await m_core.account.signedUp();
    if (!m_core.guard.verifyRunProject())
        co_return;
    // An agent is told at its start whether a window is shared, and that holds for one message.
    const bool isReady = canAskAgain(request) && !m_sharing.session() && !m_core.turn.activeRelay()->computer;
    // A new agent takes a second to get ready. That passes while the backend answers, but nothing is asked before.
    if (!isReady)
        co_await startAgent(request);
    co_await m_core.account.refresh(account);
    if (!m_core.guard.verifyRunProject())
        co_return;
    // The user may have chosen another mode meanwhile.
    if (!canAskAgain(request))
        co_await startAgent(request);
    // One that fails at once has ended the turn.
    if (!m_core.turn.agent())
        co_return;
    m_core.turn.activeRelay()->setToken(account.token);
    m_core.turn.activeRelay()->setEffort(request.effort);
    m_core.turn.activeRelay()->resume();
    m_core.turn.setStatus(u"Working"_s);
    ThreadInfo unheard = request.chat;
    const auto lastReply = std::ranges::find(unheard.lines, m_lastReply, &Line::id);
    if (lastReply != unheard.lines.end())
        unheard.lines.erase(unheard.lines.begin(), lastReply + 1);
    m_lastReply = m_core.turn.reply()->id;
    m_core.turn.agent()->ask(TurnContext::firstPrompt(TurnContext::digest(unheard), request.prompt));
}

void TurnLaunch::prepare(const TurnRequest &request)
{
    if (!m_isPreparing)
        m_work.restart(u"turn"_s, startAhead(request));
}

Task<> TurnLaunch::startAhead(TurnRequest request)
{
    const QScopedValueRollback preparing(m_isPreparing, true);
    try {
        co_await startAgent(request);
    } catch (const Problem &) {
        // It is tried again for the message, and told then.
    }
}

Access TurnLaunch::accessOf(const TurnRequest &request) const
{
    if (request.fullAccess)
        return Access::full;
    return m_routing.automaticRun(request.chat.folder.toLocalFile()) ? Access::automatic : Access::ask;
}

static quint64 diskAt(const QString &folder)
{
    return lookWithoutFreezing(folder, [name = QFile::encodeName(folder)] {
        struct stat found = {};
        return stat(name, &found) == 0 ? quint64(found.st_dev) : 0;
    });
}

// The agent that the chat has kept knows the conversation, and needs no time to start. One whose disk was taken away
// and put back still works on what was taken away.
bool TurnLaunch::canAskAgain(const TurnRequest &request) const
{
    const Agent *agent = m_core.turn.agent();
    const Relay *relay = m_core.turn.activeRelay();
    return agent && relay && agent->isOpen() && agent->access() == accessOf(request) &&
           relay->chat().id == request.chat.id && relay->chat().model == request.model &&
           relay->chat().scheduled == m_core.turn.scheduledRun() && m_disk == diskAt(request.chat.folder.toLocalFile());
}

Task<> TurnLaunch::startAgent(TurnRequest request)
{
    // Not resolved once more: where the guard has just found the project, there can be a link by now.
    const QString folder = QDir::cleanPath(request.chat.folder.toLocalFile());
    const std::optional<QString> guidance =
        co_await within(10s, inBackground(&ProjectContext::guidance, folder, request.fullAccess));
    if (!guidance)
        throw Problem(QString(silentProject));
    const bool isWatched = !m_core.turn.scheduledRun();
    // It gets the account with the request.
    auto relay = std::make_unique<Relay>(m_core.services.models,
        RelayChat{request.chat.id, {}, request.model, request.effort, m_core.turn.scheduledRun()});
    if (isWatched) {
        relay->native = m_tools.offeredTo(*relay);
        relay->computer = m_sharing.offer();
        relay->ship = m_shipping.offeredTo(*relay, request.chat.folder);
    }
    relay->pause();
    relay->checkPage = [web = &m_core.services.web, folder](
                           QByteArray steps) { return BrowserCheck::run(web, folder, std::move(steps)); };
    const PromptPurpose purpose{.coding = true, .search = isWatched, .deepSeek = request.model == ChatModel::privateAI};
    const AgentStart start{
        .instructions = {.projectGuidance = *guidance + ProjectContext::commandGuidance(request.fullAccess),
            .hasSharedWindow = bool(relay->computer),
            .toolGuidance = isWatched ? NativeTools::guidance(relay->native) : QString(),
            .prompt =
                ProjectContext::agentPrompt(m_core.services.prompts.promptsFor(request.chat.id).instructions(purpose))},
        .relayPort = relay->start(),
        .relayKey = relay->capability(),
        .commandPort = relay->commandPort(),
        .commandKey = relay->commandKey(),
    };
    m_disk = diskAt(folder);
    auto agent = std::make_unique<Agent>(folder, accessOf(request), m_core.services.http);
    join(*agent, *relay);
    m_lastReply = {};
    m_core.turn.setAgent(agent.release(), relay.release());
    m_core.turn.agent()->start(start);
}

void TurnLaunch::join(Agent &agent, Relay &relay)
{
    agent.projectValid = [this] { return m_core.guard.verifyRunProject(); };
    agent.setModelWait([&relay] { return relay.isWaitingForModel(); });
    m_events.follow(agent);
    connect(&relay, &Relay::modelActivity, &agent, &Agent::noteModelActivity);
    connect(&relay, &Relay::summarized, &agent, &Agent::skipSummary);
    connect(&relay, &Relay::failed, &agent, &Agent::fail);
    connect(&relay, &Relay::modelResponse, this, [this, &relay](int status, const std::optional<QString> &retryAfter) {
        noteResponse(relay.chat().token, status, retryAfter);
    });
}

void TurnLaunch::noteResponse(const QString &token, int status, const std::optional<QString> &retryAfter)
{
    const std::optional<Account> &account = m_core.library.content().account;
    if (!account || account->token != token)
        return;
    m_core.pause.recordResponse(status, retryAfter);
    if (Line *reply = status == 200 && m_core.turn.isRunning() ? m_core.turn.changeReply() : nullptr)
        reply->modelRequests = reply->modelRequests.value_or(0) + 1;
}
