#pragma once

#include "base/Problem.h"
#include "base/Scope.h"
#include "engine/inference/ModelService.h"
#include "engine/models/ChatModel.h"
#include "engine/relay/RequestHead.h"
#include "engine/tools/NativeTools.h"
#include "platform/LoopbackServer.h"

/// What a relay needs to know of the conversation that it serves.
struct RelayChat
{
    QUuid id;
    /// The account's. It may be missing while the relay is paused.
    QString token;
    ChatModel model = ChatModel::privateAI;
    Effort effort = firstEffort;
    /// A scheduled run is unattended, so the model gets no tools that need the user.
    bool scheduled = false;
};

/// The small web server through which a coding agent reaches its model and our tools.
///
/// It listens on this computer only, in two places with a key each: one for the agent, which has its model and our
/// tools there, and one for the commands that the agent runs. So no command can pass for the model. It is destroyed
/// with deleteLater(), because its signals come from its own work.
class Relay : public QObject, ProblemListener
{
    Q_OBJECT

public:
    Relay(ModelService &models, const RelayChat &chat);

    /// Gives the agent's port, at agentAddress. Throws a Problem when the system allows no server.
    quint16 start();
    /// Closes all connections and ends what was being done for them. A relay is started only once.
    void stop();

    const RelayChat &chat() const { return m_chat; }
    void setToken(const QString &token) { m_chat.token = token; }
    /// Counts from the model's next answer.
    void setEffort(Effort effort) { m_chat.effort = effort; }
    /// While no turn runs, the agent can greet the tool server and get its list. It gets nothing else, and its commands
    /// nothing at all.
    void pause();
    void resume() { m_isPaused = false; }

    /// The key that every request of the agent must carry.
    const QString &capability() const { return m_capability; }
    quint16 commandPort() const { return m_commandServer.serverPort(); }
    const QString &commandKey() const { return m_commandKey; }

    /// The model has a question and has not yet answered it.
    bool isWaitingForModel() const { return m_openQuestions > 0; }
    /// The model had no room for the end of its last answer. After a turn that was the agent's own: subagents are done
    /// before it goes on.
    bool isLastAnswerCutOff() const { return m_isCutOff; }

    /// Takes the body of a request and gives the text of the answer. The agent reads the sentence of a Problem.
    using Action = std::function<Task<QString>(QByteArray request)>;

    /// These may be left empty: then the agent is told that it can't have that.
    NativeTools::Table native;
    Action checkPage;
    /// Acts in the window that the user shares.
    Action computer;
    Action ship;

signals:
    /// The agent has asked its model or got an answer, so it is at work.
    void modelActivity();
    /// The model service has answered with this status, before that is judged.
    void modelResponse(int status, const std::optional<QString> &retryAfter);
    /// The agent gets this summary of its conversation, with which it goes on when that has grown too long.
    void summarized(const QString &summary);
    /// The agent gets no answer of its model, for the reason that the user reads.
    void failed(const QString &sentence);

private:
    struct Request;
    struct Answer;

    static QString newKey() { return QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper(); }

    void accept(int socket, Sender sender);
    /// The oldest of too many others is closed.
    void admit(const QString &name, QStringList &others);
    Task<> serve(int socket, QString name, Sender sender);
    Task<std::optional<Request>> receive(LoopbackConnection *connection, QString name, Sender sender);
    Task<Answer> answerTo(Request request);
    Task<Answer> askModel(QByteArray body);
    void limitSummaries(bool wantsSummary);
    Task<Answer> askTools(QByteArray message);
    Task<QString> act(Request request);
    /// Asked after each signal, because whoever hears it may stop us.
    bool isStopped() const { return !m_server.isListening(); }
    void hear(const Problem &problem) override { emit failed(problem.sentence()); }

    ModelService &m_models;
    RelayChat m_chat;
    const QString m_capability = newKey();
    const QString m_commandKey = newKey();
    bool m_isPaused = false;
    /// The connections that have not shown the key, the oldest first, by the names of their tasks.
    QStringList m_strangers;
    /// Those of commands that have.
    QStringList m_commands;
    int m_openQuestions = 0;
    bool m_isCutOff = false;
    int m_pageChecks = 0;
    /// The agent's last question was for a summary.
    bool m_hasSummarized = false;
    /// Since the last two questions in a row that were not.
    int m_summaries = 0;
    LoopbackServer m_server;
    LoopbackServer m_commandServer;
    Scope m_work{*this};
};
