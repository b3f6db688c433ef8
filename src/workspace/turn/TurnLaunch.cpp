#include "workspace/turn/TurnLaunch.h"

#include "engine/agent/Agent.h"
#include "engine/files/ProjectContext.h"
#include "engine/prompts/PromptCatalog.h"
#include "engine/relay/Relay.h"
#include "engine/turn/TurnContext.h"
#include "platform/Paths.h"
#include "workspace/account/AccountState.h"
#include "workspace/approvals/ApprovalRouting.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/ProjectGuard.h"
#include "workspace/turn/AgentEvents.h"
#include "workspace/turn/ProviderPause.h"
#include "workspace/turn/Turn.h"
#include "workspace/turn/TurnEnding.h"
#include "workspace/turn/TurnTools.h"
#include "workspace/window/WindowState.h"

using namespace Qt::StringLiterals;

TurnLaunch::TurnLaunch(const Services &services, LibraryState &library, WindowState &window, AccountState &account,
    ProviderPause &pause, Turn &turn, TurnEnding &ending, ProjectGuard &guard, ApprovalRouting &approvals,
    AgentEvents &events, TurnTools &tools)
    : m_services(services)
    , m_library(library)
    , m_account(account)
    , m_pause(pause)
    , m_turn(turn)
    , m_ending(ending)
    , m_guard(guard)
    , m_approvals(approvals)
    , m_events(events)
    , m_tools(tools)
    , m_work(window)
{
    connect(&turn, &Turn::stopped, this, [this] { m_work.stop(); });
}

void TurnLaunch::launch(const TurnRequest &request)
{
    m_turn.begin(request.chat.id, u"Connecting to DeepSeek"_s);
    m_work.restart(u"turn"_s, run(request));
}

Task<> TurnLaunch::run(TurnRequest request)
{
    QString failure;
    try {
        co_await answer(std::move(request));
    } catch (const Problem &problem) {
        failure = problem.sentence();
    }
    if (!failure.isEmpty())
        m_ending.fail(failure);
}

Task<> TurnLaunch::answer(TurnRequest request)
{
    const Account account = co_await m_account.signedUp();
    if (!m_guard.verifyRunProject())
        co_return;
    // A new agent takes a second to get ready. That passes while the backend answers, but nothing is asked before.
    bool isKept = canAskAgain(request);
    if (!isKept)
        startAgent(request, account);
    co_await m_account.refresh(account);
    if (!m_guard.verifyRunProject())
        co_return;
    // The user may have chosen another mode meanwhile.
    if (!canAskAgain(request)) {
        startAgent(request, account);
        isKept = false;
    }
    m_turn.setStatus(u"Working"_s);
    m_turn.agent()->ask(
        isKept ? request.prompt : TurnContext::firstPrompt(TurnContext::digest(request.chat), request.prompt));
}

Access TurnLaunch::accessOf(const TurnRequest &request) const
{
    if (request.fullAccess)
        return Access::full;
    return m_approvals.automaticRun(request.chat.folder.toLocalFile()) ? Access::automatic : Access::ask;
}

// The agent that the chat has kept knows the conversation, and needs no time to start.
bool TurnLaunch::canAskAgain(const TurnRequest &request) const
{
    const Agent *agent = m_turn.agent();
    const Relay *relay = m_turn.activeRelay();
    return agent && relay && agent->isOpen() && agent->access() == accessOf(request) &&
           relay->chat().id == request.chat.id && relay->chat().model == request.model &&
           relay->chat().effort == request.effort && relay->chat().scheduled == m_turn.scheduledRun && !relay->computer;
}

void TurnLaunch::startAgent(const TurnRequest &request, const Account &account)
{
    const QString folder = Paths::canonical(request.chat.folder.toLocalFile());
    const bool isWatched = !m_turn.scheduledRun;
    auto relay = std::make_unique<Relay>(m_services.models,
        RelayChat{request.chat.id, account.token, request.model, request.effort, m_turn.scheduledRun});
    if (isWatched)
        relay->native = m_tools.offeredTo(*relay);
    const PromptPurpose purpose{.coding = true, .search = isWatched, .deepSeek = request.model == ChatModel::privateAI};
    const AgentStart start{
        .instructions = {.projectGuidance = ProjectContext::guidance(folder, request.fullAccess),
            .toolGuidance = isWatched ? NativeTools::guidance(relay->native) : QString(),
            .prompt =
                ProjectContext::agentPrompt(m_services.prompts.promptsFor(request.chat.id).instructions(purpose))},
        .relayPort = relay->start(),
        .relayKey = relay->capability(),
    };
    auto agent = std::make_unique<Agent>(folder, accessOf(request), m_services.http);
    join(*agent, *relay);
    m_turn.setAgent(agent.release(), relay.release());
    m_turn.agent()->start(start);
}

void TurnLaunch::join(Agent &agent, Relay &relay)
{
    agent.projectValid = [this] { return m_guard.verifyRunProject(); };
    m_events.follow(agent);
    connect(&relay, &Relay::modelActivity, &agent, &Agent::noteModelActivity);
    connect(&relay, &Relay::failed, &agent, &Agent::fail);
    connect(&relay, &Relay::modelResponse, this,
        [this, token = relay.chat().token](
            int status, const std::optional<QString> &retryAfter) { noteResponse(token, status, retryAfter); });
}

void TurnLaunch::noteResponse(const QString &token, int status, const std::optional<QString> &retryAfter)
{
    const std::optional<Account> &account = m_library.content().account;
    if (!account || account->token != token)
        return;
    m_pause.recordResponse(status, retryAfter);
    if (Line *reply = status == 200 && m_turn.isRunning() ? m_turn.changeReply() : nullptr)
        reply->modelRequests = reply->modelRequests.value_or(0) + 1;
}
