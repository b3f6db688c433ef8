#include "engine/relay/Relay.h"

#include "base/inBackground.h"
#include "engine/backend/checkStatus.h"
#include "engine/relay/ModelQuestion.h"
#include "engine/relay/replyText.h"
#include "platform/agentAddress.h"

#include <QJsonDocument>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

// Anybody on this computer can connect, and could use up the files that the program may open. So can a command.
static constexpr qsizetype mostAtOnce = 64;
// Each opens a page in the program itself. A hundred at once held up its window for half a minute.
static constexpr int mostPageChecks = 4;

// Summaries that left room for one question only.
static constexpr int mostUselessSummaries = 4;

struct Relay::Request
{
    Route route;
    QByteArray body;
};

/// The body is apart, because it can be large.
struct Relay::Answer
{
    QByteArray head;
    QByteArray body;
};

Relay::Relay(ModelService &models, const RelayChat &chat) : m_models(models), m_chat(chat)
{
    connect(&m_server, &LoopbackServer::accepted, this, [this](int socket) { accept(socket, Sender::agent); });
    connect(&m_commandServer, &LoopbackServer::accepted, this, [this](int socket) { accept(socket, Sender::command); });
}

quint16 Relay::start()
{
    m_commandServer.start();
    return m_server.start(QHostAddress(agentAddress));
}

void Relay::stop()
{
    m_server.close();
    m_commandServer.close();
    m_work.stop();
}

void Relay::pause()
{
    m_isPaused = true;
    m_work.stop();
}

void Relay::accept(int socket, Sender sender)
{
    if (m_isPaused && sender == Sender::command) {
        const LoopbackConnection refused(socket);
        return;
    }
    const QString name = QString::number(socket);
    m_work.restart(name, serve(socket, name, sender));
}

void Relay::admit(const QString &name, QStringList &others)
{
    if (others.size() == mostAtOnce)
        m_work.stop(others.takeFirst());
    others.append(name);
}

Task<> Relay::serve(int socket, QString name, Sender sender)
{
    LoopbackConnection connection(socket);
    admit(name, m_strangers);
    const auto leave = qScopeGuard([&] {
        m_strangers.removeOne(name);
        m_commands.removeOne(name);
    });
    std::optional<Request> request = co_await receive(&connection, name, sender);
    // Whoever does not know the key learns nothing, not even that this is a relay.
    if (!request)
        co_return;
    const std::optional<Answer> answer = co_await connection.whileAwaited(answerTo(std::move(*request)));
    if (!answer || isStopped())
        co_return;
    co_await connection.write(answer->head + "\r\nConnection: close\r\n\r\n");
    co_await connection.write(answer->body);
    co_await connection.finish();
}

Task<std::optional<Relay::Request>> Relay::receive(LoopbackConnection *connection, QString name, Sender sender)
{
    static constexpr QByteArrayView headEnd = "\r\n\r\n";
    QByteArray received;
    qsizetype headSize = -1;
    while (headSize < 0) {
        const qsizetype searched = std::max<qsizetype>(received.size() - headEnd.size(), 0);
        const bool hasMore = co_await connection->read(&received, RequestHead::mostBytes - received.size());
        if (!hasMore)
            co_return std::nullopt;
        if (sender == Sender::agent && received.startsWith("GET /mcp "))
            co_return Request{Route::toolNews, {}};
        headSize = received.indexOf(headEnd, searched);
    }
    headSize += headEnd.size();
    const std::optional<RequestHead> head =
        RequestHead::read(received.first(headSize), sender, sender == Sender::agent ? m_capability : m_commandKey);
    if (!head)
        co_return std::nullopt;
    m_strangers.removeOne(name);
    if (sender == Sender::command)
        admit(name, m_commands);

    QByteArray body = received.sliced(headSize);
    body.reserve(head->bodySize + ModelQuestion::mostAdded);
    while (body.size() < head->bodySize) {
        const bool hasMore = co_await connection->read(&body, head->bodySize - body.size());
        if (!hasMore)
            co_return std::nullopt;
    }
    body.truncate(head->bodySize);
    co_return Request{head->route, std::move(body)};
}

Task<Relay::Answer> Relay::answerTo(Request request)
{
    switch (request.route) {
    case Route::model:
        co_return co_await askModel(std::move(request.body));
    case Route::tools:
        co_return co_await askTools(std::move(request.body));
    case Route::toolNews:
        co_return Answer{"HTTP/1.1 405 Method Not Allowed", {}};
    case Route::preview:
    case Route::ship:
        break;
    }
    QString failure;
    try {
        const QString text = co_await act(std::move(request));
        co_return Answer{"HTTP/1.1 200 OK", text.toUtf8()};
    } catch (const std::exception &problem) {
        // Also when the agent has asked for what can't be read: it is told, and the turn goes on.
        failure = QString::fromUtf8(problem.what());
    }
    co_return Answer{"HTTP/1.1 422 Failed", failure.toUtf8()};
}

Task<Relay::Answer> Relay::askTools(QByteArray message)
{
    // On a line of its own: g++ 12 destroys twice what stands in a choice inside a co_await expression.
    const NativeTools::Table tools = m_chat.scheduled ? NativeTools::Table() : native;
    const QByteArray reply = co_await NativeTools::reply(std::move(message), tools);
    const QByteArray status = reply.isEmpty() ? "202 Accepted" : "200 OK";
    co_return Answer{"HTTP/1.1 " + status +
                         "\r\nContent-Type: application/json\r\nContent-Length: " + QByteArray::number(reply.size()),
        reply};
}

Task<QString> Relay::act(Request request)
{
    if (request.route == Route::ship) {
        if (m_chat.scheduled || !ship)
            throw Problem(u"Shipping is unavailable for this turn."_s);
        if (request.body.size() > NativeTools::mostCallBytes)
            throw Problem(u"Pass at most 64 KB to brindlark-ship."_s);
        if (!QJsonDocument::fromJson(request.body).isObject())
            throw Problem(u"Pass one JSON object to brindlark-ship."_s);
        co_return co_await ship(std::move(request.body));
    }
    // Both come from one command: an object is an action in the shared window, anything else checks a page.
    if (QByteArrayView(request.body).trimmed().startsWith('{')) {
        if (m_chat.scheduled || !computer)
            throw Problem(u"No app window is shared for this turn."_s);
        co_return co_await computer(std::move(request.body));
    }
    if (!checkPage)
        throw Problem(u"Page checks are unavailable for this turn."_s);
    if (m_pageChecks == mostPageChecks)
        throw Problem(u"Other page checks are still running. Wait for them."_s);
    ++m_pageChecks;
    const auto endCheck = qScopeGuard([this] { --m_pageChecks; });
    co_return co_await checkPage(std::move(request.body));
}

// The agent goes by the tokens that the model counts, and would summarize for ever if these were always too many.
void Relay::limitSummaries(bool wantsSummary)
{
    if (!wantsSummary && !m_hasSummarized)
        m_summaries = 0;
    m_hasSummarized = wantsSummary;
    if (wantsSummary && ++m_summaries > mostUselessSummaries)
        throw Problem(u"The model calls this chat too long, even when it is summarized. Start a new chat."_s);
}

Task<Relay::Answer> Relay::askModel(QByteArray body)
{
    // After a status of 500 or more the agent would ask again and again.
    const Answer refusal{"HTTP/1.1 400 Error", {}};
    // The key shows that the agent only rehearses.
    if (m_isPaused || body.contains(m_capability.toLatin1()))
        co_return refusal;
    ++m_openQuestions;
    const auto closeQuestion = qScopeGuard([this] { --m_openQuestions; });
    QString failure;
    try {
        ModelQuestion question = co_await inBackground(&modelQuestion, std::move(body), m_chat.effort, m_chat.model);
        const QByteArray type = question.wantsEvents ? "text/event-stream" : "application/json";
        // With every other question the agent offers its tools.
        const bool wantsSummary = !question.offersTools;
        limitSummaries(wantsSummary);
        ModelRequest request{m_chat.token, m_chat.id, m_chat.scheduled, question.tier, std::move(question.body)};
        emit modelActivity();
        const ModelReply reply = co_await m_models.send(std::move(request));
        emit modelActivity();
        emit modelResponse(reply.status, reply.retryAfter);
        checkStatus(reply.status, reply.retryAfter.has_value(), detailsOf(m_chat.model).tier(m_chat.effort));
        if (wantsSummary)
            emit summarized(replyText(reply.body));
        else
            m_isCutOff = isCutOff(reply.body);
        co_return Answer{"HTTP/1.1 200 OK\r\nContent-Type: " + type, reply.body};
    } catch (const Problem &problem) {
        failure = problem.sentence();
    }
    if (!isStopped())
        emit failed(failure);
    co_return refusal;
}
