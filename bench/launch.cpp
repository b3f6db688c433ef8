// How long the first message of a chat waits until its agent asks the model: the steps on that way beside those of the
// same agent without walls, and the whole way from the Return key.

#include "bench/Figures.h"
#include "bench/LongestHold.h"
#include "bench/TimedTask.h"
#include "engine/agent/AgentConfig.h"
#include "engine/agent/AgentEnvironment.h"
#include "engine/agent/AgentProcess.h"
#include "engine/agent/AgentReader.h"
#include "engine/relay/Relay.h"
#include "platform/agentAddress.h"
#include "platform/NetworkHttp.h"
#include "platform/Resources.h"
#include "tests/resultOf.h"
#include "tests/TestRepository.h"
#include "tests/TestServices.h"
#include "workspace/sending/Sending.h"
#include "workspace/Workspace.h"

#include <QJsonArray>

using namespace std::chrono_literals;

// Follows the first message of a chat on two levels. The same four steps, from starting the
// process to the first question, are timed for our agent and for a bare one, each with a fake
// model behind a relay. Then a whole workspace is timed from sending to the request that reaches
// the model, once with a message set at once and once after three seconds of typing. The sum of
// the bare steps is the yardstick for that whole way.
static constexpr int runs = 3;
static constexpr auto timePerKey = 40ms;

/// The agent with nothing of ours around it.
class BareAgent : public AgentReader
{
public:
    explicit BareAgent(const QString &folder) : AgentReader(folder), m_folder(folder) {}

    // Prepares a home of its own and starts the program directly, with full access. It never
    // suspends, but being a task lets it be timed like the start of our own agent.
    Task<> start(AgentStart start)
    {
        m_home.write("config/opencode/.gitignore", {});
        m_home.write("cache/opencode/models.json", "{}");
        AgentEnvironment environment;
        environment.scratch = m_home.path();
        environment.access = Access::full;
        environment.serverPassword = "bench";
        environment.configuration =
            AgentConfig::document(start.relayPort, start.relayKey, Access::full, {m_home.path()}, {});
        Program program{
            QFile::encodeName(Resources::file("agent/node_modules/opencode-linux-x64/bin/opencode")),
            {"acp", "--hostname", agentAddress},
            // It would fetch a package.
            environment.variables() +
                QList<QByteArray>{"npm_config_registry=http://127.0.0.1:9", "npm_config_fetch_retries=0"},
            QFile::encodeName(m_folder),
        };
        // The output of the process goes to the reader in the base class, which turns the bytes
        // into messages.
        m_process.emplace(program, [this](const QByteArray &bytes) { read(bytes); });
        co_return;
    }
    void write(const QJsonObject &message)
    {
        // Each message takes one line: compact JSON has no line breaks of its own, and the added
        // one ends the message.
        m_process->write(QJsonDocument(message).toJson(QJsonDocument::Compact) + '\n');
    }

private:
    const QString m_folder;
    TestFolder m_home;
    // Declared last and so destroyed first, while the folder that the process uses as its home
    // still exists.
    std::optional<ChildProcess> m_process;
};

/// In milliseconds.
struct Steps
{
    // Each list gets one value per run, and they are filled in this order.
    std::vector<double> process, greeting, conversation, question;
};

// Runs one agent through all four steps. Speaker needs start, write and the signal arrived, which
// both agents have.
template <class Speaker>
static void measure(Steps &steps, const QString &folder, Speaker &agent)
{
    FakeModel models;
    Relay relay(models, {.id = QUuid::createUuid(), .token = "t"});
    QList<AgentAnswer> answers;
    QObject::connect(
        &agent, &Speaker::arrived, qApp,
        [&](const QList<AgentMessage> &messages) {
            for (const AgentMessage &message : messages) {
                if (const auto *answer = std::get_if<AgentAnswer>(&message))
                    answers += *answer;
            }
        },
        Qt::QueuedConnection);
    // Waits until there are as many answers as the id says, so the ids must count up from 1
    // without a gap. The prompt has a second way to end: it is over as soon as the model has an
    // open request, even if no answer has come.
    const auto timeToAnswer = [&](int id, const QString &method, const QJsonObject &parameters) {
        const auto ask = [&] {
            agent.write({{"jsonrpc", "2.0"}, {"id", id}, {"method", method}, {"params", parameters}});
        };
        return timeUntil(ask, [&] { return answers.size() == id || models.openCount() > 0; });
    };

    AgentStart start;
    start.relayPort = relay.start();
    start.relayKey = relay.capability();
    steps.process.push_back(TimedTask(agent.start(start)).time);
    steps.greeting.push_back(timeToAnswer(1, "initialize", {{"protocolVersion", 1}}));
    steps.conversation.push_back(timeToAnswer(2, "session/new", {{"cwd", folder}, {"mcpServers", QJsonArray()}}));
    const QJsonArray hello{QJsonObject{{"type", "text"}, {"text", "Hello"}}};
    // The last answer is the one to session/new, and the prompt needs its session.
    steps.question.push_back(
        timeToAnswer(3, "session/prompt", {{"sessionId", answers.last().session}, {"prompt", hello}}));
    // The agent outlives this function, but the list that the connection fills does not.
    agent.disconnect();
}

// The greatest hold of all runs, with and without the long typing.
static double longestHold = 0;

// Each call starts from an empty data folder and a new workspace, so nothing carries over from the
// run before. The folder must be set in the environment before the library is loaded.
static double timeFromReturn(const QString &folder, std::chrono::milliseconds typing)
{
    const TestFolder data;
    qputenv("XDG_DATA_HOME", data.path().toUtf8());
    NetworkHttp network;
    TestServices services;
    services.http.answers["/account"] = {.status = 200, .headers = {}, .body = R"({"token": "t", "plan": "free"})"};
    Workspace workspace(services.forWorkspace(network));
    if (!resultOf(workspace.library()->load()))
        qFatal("The library can't be opened.");
    workspace.library()->change().account = Account{.token = "t", .plan = "free"};
    workspace.project()->setFolder(QUrl::fromLocalFile(folder));
    {
        QTest::qWait(300);
        // Lives only in this block, so that the hold covers the typing and not the sending.
        const LongestHold hold;
        Draft *message = workspace.composer()->message();
        message->edit("H");
        // Three seconds at 40 ms a key add 75 letters. With no typing time the loop is skipped and
        // the message stays "H".
        for (auto typed = 0ms; typed < typing; typed += timePerKey) {
            message->edit(message->text() + 'm');
            QTest::qWait(int(timePerKey.count()));
        }
        longestHold = std::max(longestHold, hold.value());
    }
    return timeUntil([&] { workspace.sending()->send(); },
        [&] {
            if (!workspace.window()->error().isEmpty())
                qFatal("%s", qPrintable(workspace.window()->error()));
            return services.models.openCount() > 0;
        });
}

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    const GitHome home;
    const TestRepository repository;
    repository.begin();
    const QString folder = repository.path();
    Steps ours, bare;
    std::vector<double> cold, warm;
    // The four measurements take turns, so that a slow spell of the machine touches all of them.
    for (int run = 0; run < runs; ++run) {
        NetworkHttp http;
        AgentProcess agent(folder, Access::ask, http);
        measure(ours, folder, agent);
        BareAgent bareAgent(folder);
        measure(bare, folder, bareAgent);
        cold.push_back(timeFromReturn(folder, 0s));
        warm.push_back(timeFromReturn(folder, 3s));
    }
    const double bareTime =
        median(bare.process) + median(bare.greeting) + median(bare.conversation) + median(bare.question);
    // The single steps are printed without a limit. Of the figures below, only the typed start and
    // the wait of a key have one.
    printFigure("launch: the agent's process", median(ours.process), "ms", median(bare.process), {});
    printFigure("launch: its first answer", median(ours.greeting), "ms", median(bare.greeting), {});
    printFigure("launch: its conversation", median(ours.conversation), "ms", median(bare.conversation), {});
    printFigure("launch: its first question", median(ours.question), "ms", median(bare.question), {});
    printFigure("launch: from Return to that question", median(cold), "ms", bareTime, {});
    printFigure("launch: the same, typed for three seconds", median(warm), "ms", bareTime, atMost(600));
    printFigure("launch: the longest that a key waits meanwhile", longestHold, "ms", frameTime, atMost(8));
}
