/*
 * Talks to a running Relay over real TCP sockets and compares the raw bytes that come back, with a
 * scripted model service behind it. The relay has two listeners: one for the agent at
 * agentAddress, opened with capability(), and one for commands on localhost, opened with
 * commandKey(). withHead() puts the fitting key into a request and answerTo() picks the fitting
 * host, both by the request line. What the relay passed on is then read from m_models, and what it
 * told the app from spies on its signals. Relay and sockets live in one thread, so a test has to
 * keep the event loop turning while it waits.
 */
#include "engine/relay/Relay.h"

#include "base/Timing.h"
#include "platform/agentAddress.h"

#include <QRandomGenerator>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QTcpSocket>
#include <QTest>

#include <sys/socket.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Gives the reply that it is told to give, or is silent.
struct PracticeModels final : ModelService
{
    // Empty means silence: send() then stays suspended, which is how a test holds a question open.
    std::optional<ModelReply> reply;
    // Unless empty, it wins over reply and is thrown.
    QString problem;
    QList<ModelRequest> requests;
    // Calls of send() that have got past the problem check and haven't ended. Back at 0 without a
    // reply, it shows that the relay has dropped the question.
    int waiting = 0;

    Task<ModelReply> send(ModelRequest request) override
    {
        // Noted before anything can go wrong, so a question that fails or stays unanswered counts
        // too, and an empty list proves that nothing was asked.
        requests.append(request);
        if (!problem.isEmpty())
            throw Problem(problem);
        ++waiting;
        // The guard also runs when the suspended coroutine is destroyed, not only at co_return. A
        // plain decrement at the end would miss each question that is given up.
        const auto end = qScopeGuard([this] { --waiting; });
        if (!reply)
            co_await Waiting();
        co_return *reply;
    }
};

class RelayTest : public QObject
{
    Q_OBJECT

    static inline const QHostAddress agents{agentAddress};

    // The relays work on this very object, so a test may still change the reply after its relay
    // has started.
    PracticeModels m_models;
    const RelayChat m_chat{QUuid::createUuid(), u"account"_s, ChatModel::privateAI, Effort::high, false};

    // Echoes the request, so the answer shows which bytes arrived. "no" in the request gives a
    // refusal, "odd" an exception of another kind.
    static Task<QString> repeat(QByteArray request)
    {
        // Suspends once, so that the relay has to wait for a result that isn't there yet when the
        // call returns.
        co_await delay(0ms);
        if (request.contains("no"))
            throw Problem(u"Not now."_s);
        // Not a Problem, yet its text must reach the agent in the same way.
        if (request.contains("odd"))
            throw std::runtime_error("odd is missing");
        co_return "Got " + QString::fromUtf8(request);
    }

    // Counts how many have started. The counter must outlive the tasks, so declare it before the
    // relay.
    static Task<QString> neverEnding(int *running)
    {
        ++*running;
        co_await Waiting();
        co_return {};
    }

    // Commands have a place and a key of their own.
    static bool isOfACommand(const QByteArray &request)
    {
        // Looks only at the beginning, so it takes a bare request line as well as a whole request.
        return request.startsWith("POST /preview") || request.startsWith("POST /ship");
    }

    // The line is method and path without the version, such as "POST /mcp".
    static QByteArray withHead(const QByteArray &line, const Relay &relay, const QByteArray &body)
    {
        const QString &key = isOfACommand(line) ? relay.commandKey() : relay.capability();
        // Name, scheme and key go out in lower case here, while other tests write "Authorization:
        // Bearer". The relay has to take both.
        return line + " HTTP/1.1\r\nauthorization: bearer " + key.toLower().toUtf8() +
               "\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" + body;
    }

    // All that comes until the relay closes the connection.
    static QByteArray answerTo(const QByteArray &request, quint16 port, bool endsSending = false)
    {
        QTcpSocket socket;
        // The host follows from the request line, but the port doesn't: the caller must pass the
        // one that belongs to it.
        socket.connectToHost(isOfACommand(request) ? QHostAddress(QHostAddress::LocalHost) : agents, port);
        if (!socket.waitForConnected())
            return "no connection";
        socket.write(request);
        // The relay reads in this same thread, so the event loop must turn while we send. A
        // blocking wait could hang on a body that is larger than the socket buffers, as nobody
        // would empty them.
        while (socket.bytesToWrite() > 0)
            QTest::qWait(0);
        // Ends only our sending side, for which QTcpSocket has no call of its own. It must come
        // after the loop above, or the bytes still in Qt's buffer could no longer be sent.
        if (endsSending)
            ::shutdown(int(socket.socketDescriptor()), SHUT_WR);
        // The closed connection marks the end of the answer. A relay that closes without a word
        // gives an empty array, which differs from both texts for a failed exchange.
        if (!QTest::qWaitFor([&] { return socket.state() == QTcpSocket::UnconnectedState; }))
            return "still open";
        return socket.readAll();
    }

private slots:
    // Runs before each test and each data row. It empties the list of requests too, so tests can
    // compare its size with exact numbers.
    void init() { m_models = {}; }

    void closesWithoutAWord_data()
    {
        QTest::addColumn<QByteArray>("head");
        // The real key exists only once there is a relay, so the test puts it in place of KEY. KEX
        // contains no KEY and therefore stays wrong.
        const QByteArray start = "POST /v1/chat/completions HTTP/1.1\r\n", key = "Authorization: Bearer KEY\r\n";
        QTest::newRow("no key") << start + "Content-Length: 2\r\n";
        QTest::newRow("wrong key") << start + "Authorization: Bearer KEX\r\nContent-Length: 2\r\n";
        QTest::newRow("blank after the key") << start + "Authorization: Bearer KEY \r\nContent-Length: 2\r\n";
        QTest::newRow("no blank before the key") << start + "Authorization:Bearer KEY\r\nContent-Length: 2\r\n";
        QTest::newRow("no length") << start + key;
        QTest::newRow("length zero") << start + key + "Content-Length: 0\r\n";
        QTest::newRow("length in words") << start + key + "Content-Length: two\r\n";
        QTest::newRow("negative length") << start + key + "Content-Length: -2\r\n";
        // Only two bytes follow, so the relay has to refuse by the announced length and not by
        // what has come. The limit is above 15'000'000 bytes, as passesAQuestionOnHoweverItArrives
        // sends more than that.
        QTest::newRow("too long") << start + key + "Content-Length: 16000000\r\n";
        // No blank line ever ends this head, so the relay must stop reading at some size of its
        // own.
        QTest::newRow("endless head") << start + QByteArray(80'000, 'x');
        QTest::newRow("other path") << "POST /v1/models HTTP/1.1\r\n" + key + "Content-Length: 2\r\n";
        QTest::newRow("other version") << "POST /mcp HTTP/1.0\r\n" + key + "Content-Length: 2\r\n";
        // "GET /mcp " gets an answer in answersTheToolServer, so the path has to match up to the
        // blank behind it.
        QTest::newRow("news with a question") << "GET /mcp?x HTTP/1.1\r\n" + key + "Content-Length: 2\r\n";
    }
    void closesWithoutAWord()
    {
        QFETCH(QByteArray, head);
        Relay relay(m_models, m_chat);
        const QSignalSpy failures(&relay, &Relay::failed);
        head.replace("KEY", relay.capability().toUtf8());
        // Adds the blank line that the rows leave out and a body of two bytes, as many as
        // "Content-Length: 2" promises. So those rows fail by their head and not by a missing
        // body.
        QCOMPARE(answerTo(head + "\r\n{}", relay.start()), "");
        // A stranger at the port mustn't disturb the user's turn.
        QCOMPARE(failures.size(), 0);
    }

    // Of 100 silent connections the 64 newest stay and the 36 oldest go. The agent's connection is
    // older than all of them, but it has shown its key and isn't counted.
    void closesTheOldestOfThoseWithoutAKey()
    {
        Relay relay(m_models, m_chat);
        const quint16 port = relay.start();
        QTcpSocket agent;
        agent.connectToHost(agents, port);
        agent.write(
            withHead("POST /v1/chat/completions", relay, "{\"model\":\"deepseek-v4-1-flash-1214\",\"messages\":[{}]}"));
        // Once the model is asked, the relay has surely read the key. Without this wait the agent
        // could still pass for a stranger, and for the oldest one.
        QTRY_COMPARE(m_models.waiting, 1);

        std::array<QTcpSocket, 100> strangers;
        const auto isOpen = [](const QTcpSocket &socket) { return socket.state() == QTcpSocket::ConnectedState; };
        for (QTcpSocket &stranger : strangers) {
            stranger.connectToHost(agents, port);
            QVERIFY(stranger.waitForConnected());
            // Lets the relay accept this connection before the next one comes, so that it knows
            // their order.
            QCoreApplication::processEvents();
        }
        QTRY_COMPARE(std::ranges::count_if(strangers, isOpen), 64);
        QVERIFY(!isOpen(strangers.front()) && isOpen(strangers.back()));
        // The agent's open question has survived, and a new connection with the key is served
        // although the strangers still hold theirs.
        QVERIFY(relay.isWaitingForModel());
        QVERIFY(
            answerTo(withHead("POST /mcp", relay, "{\"id\":1,\"method\":\"ping\"}"), port).startsWith("HTTP/1.1 200"));
    }

    void closesTheOldestOfTooManyCommands()
    {
        Relay relay(m_models, m_chat);
        relay.start();
        // Announces two bytes but sends only "{". The relay keeps waiting for the last one, so
        // none of these connections ends by being answered.
        const QByteArray unfinished = withHead("POST /ship", relay, "{}").chopped(1);
        std::array<QTcpSocket, 100> commands;
        for (QTcpSocket &command : commands) {
            command.connectToHost(QHostAddress::LocalHost, relay.commandPort());
            QVERIFY(command.waitForConnected());
            command.write(unfinished);
            QTRY_COMPARE(command.bytesToWrite(), 0);
        }
        const auto isOpen = [](const QTcpSocket &socket) { return socket.state() == QTcpSocket::ConnectedState; };
        // The right key is no exemption here: all 100 have sent it, and still 36 are closed.
        QTRY_COMPARE(std::ranges::count_if(commands, isOpen), 64);
    }

    // Four checks may run together. A fifth is turned away at once with a sentence and doesn't
    // wait in a queue.
    void checksFewPagesAtOnce()
    {
        int running = 0;
        Relay relay(m_models, m_chat);
        relay.checkPage = [&running](const QByteArray &) { return neverEnding(&running); };
        relay.start();
        // A list is a page check. An object would be meant for the app window.
        const QByteArray request = withHead("POST /preview", relay, "[]");
        std::array<QTcpSocket, 4> checks;
        for (QTcpSocket &check : checks) {
            check.connectToHost(QHostAddress::LocalHost, relay.commandPort());
            check.write(request);
        }
        // All four must have started before the fifth asks, or that one could still take a free
        // place.
        QTRY_COMPARE(running, 4);
        QVERIFY(answerTo(request, relay.commandPort()).endsWith("Other page checks are still running. Wait for them."));
    }

    void answersTheToolServer()
    {
        Relay relay(m_models, m_chat);
        const quint16 port = relay.start();
        // These nine bytes are enough: the relay answers without a key and without waiting for the
        // end of the head.
        QCOMPARE(answerTo("GET /mcp ", port), "HTTP/1.1 405 Method Not Allowed\r\nConnection: close\r\n\r\n");
        const QByteArray ping = R"({"id":1,"method":"ping"})";
        const QByteArray answer = answerTo(withHead("POST /mcp", relay, ping), port);
        // 36 is the number of bytes in the JSON text that is compared below.
        QVERIFY(answer.startsWith("HTTP/1.1 200 OK\r\nContent-Type: application/json\r\nContent-Length: 36\r\n"));
        QVERIFY(answer.endsWith("\r\n\r\n"
                                R"({"id":1,"jsonrpc":"2.0","result":{}})"));
        // In JSON-RPC a message without an id is a notification, so it is accepted but gets no
        // result.
        const QByteArray news = answerTo(withHead("POST /mcp", relay, R"({"method":"ping"})"), port);
        QVERIFY(news.startsWith("HTTP/1.1 202 Accepted\r\nContent-Type: application/json\r\nContent-Length: 0\r\n"));
    }

    // Its tools ask the user, and nobody sits there.
    void offersNoToolsToAScheduledRun()
    {
        RelayChat chat = m_chat;
        for (const bool scheduled : {false, true}) {
            chat.scheduled = scheduled;
            Relay relay(m_models, chat);
            // The tool is there in both rounds, so only the scheduled run can be the reason for an
            // empty list.
            relay.native[u"browser"_s] = [](QJsonObject) -> Task<QJsonObject> { co_return {}; };
            const QByteArray question = withHead("POST /mcp", relay, R"({"id":1,"method":"tools/list"})");
            QCOMPARE(answerTo(question, relay.start()).contains(R"("tools":[])"), scheduled);
        }
    }

    void runsTheCommandsOfTheAgent_data()
    {
        QTest::addColumn<QByteArray>("path");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<bool>("scheduled");
        QTest::addColumn<QByteArray>("answer");
        const QByteArray ok = "HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n";
        const QByteArray failed = "HTTP/1.1 422 Failed\r\nConnection: close\r\n\r\n";
        // The line break and the blank must be skipped to see that this is an object, yet they
        // reach the handler unchanged.
        QTest::newRow("window") << "/preview"_ba
                                << "\n {}"_ba << false << ok + "Got \n {}";
        QTest::newRow("window, scheduled") << "/preview"_ba
                                           << "{}"_ba << true << failed + "No app window is shared for this turn.";
        // A page check is allowed in a scheduled turn, unlike the window in the row above.
        QTest::newRow("page") << "/preview"_ba
                              << "[]"_ba << true << ok + "Got []";
        // Neither a list nor an object, but it still gets to a handler: the sentence is the one
        // that repeat() throws.
        QTest::newRow("refused page") << "/preview"_ba
                                      << "no"_ba << false << failed + "Not now.";
        QTest::newRow("page that can't be read") << "/preview"_ba
                                                 << "odd"_ba << false << failed + "odd is missing";
        QTest::newRow("shipping") << "/ship"_ba
                                  << "{}"_ba << false << ok + "Got {}";
        QTest::newRow("shipping, scheduled") << "/ship"_ba
                                             << "{}"_ba << true << failed + "Shipping is unavailable for this turn.";
        QTest::newRow("shipping a list") << "/ship"_ba
                                         << "[]"_ba << false << failed + "Pass one JSON object to brindlark-ship.";
        // 64 KB are 65'536 bytes, so this is one too many. Blanks alone are no JSON object either,
        // so the row also shows that the size is checked first.
        QTest::newRow("shipping too much")
            << "/ship"_ba << QByteArray(65'537, ' ') << false << failed + "Pass at most 64 KB to brindlark-ship.";
        // Here the relay closes without a word. Somewhere between 65'537 and 1'000'000 bytes it
        // stops explaining and just hangs up.
        QTest::newRow("far too much") << "/ship"_ba << QByteArray(1'000'000, ' ') << false << QByteArray();
    }
    void runsTheCommandsOfTheAgent()
    {
        QFETCH(QByteArray, path);
        QFETCH(QByteArray, body);
        QFETCH(bool, scheduled);
        RelayChat chat = m_chat;
        chat.scheduled = scheduled;
        Relay relay(m_models, chat);
        relay.checkPage = relay.computer = relay.ship = &repeat;
        const QSignalSpy failures(&relay, &Relay::failed);
        relay.start();
        QTEST(answerTo(withHead("POST " + path, relay, body), relay.commandPort()), "answer");
        QCOMPARE(failures.size(), 0); // Only the agent hears of it.
    }

    // Tries each path with every pairing of port and key. Only the port and the key that belong to
    // the path, taken together, may give an answer.
    void keepsAgentAndCommandsApart()
    {
        Relay relay(m_models, m_chat);
        relay.checkPage = relay.ship = &repeat;
        const quint16 port = relay.start();
        // answerTo() would choose the host by the path, but here path, host and key have to be
        // mixed wrongly too.
        const auto isServed = [&](const QByteArray &path, const QHostAddress &address, quint16 at, const QString &key) {
            QTcpSocket socket;
            socket.connectToHost(address, at);
            socket.write("POST " + path + " HTTP/1.1\r\nAuthorization: Bearer " + key.toUtf8() +
                         "\r\nContent-Length: 25\r\n\r\n{\"id\":1,\"method\":\"ping\" }");
            // Any answer counts as served, an error too, since one body can't suit all four paths.
            return QTest::qWaitFor([&] { return socket.state() == QTcpSocket::UnconnectedState; }) &&
                   !socket.readAll().isEmpty();
        };
        for (const char *path : {"/v1/chat/completions", "/mcp", "/preview", "/ship"}) {
            const bool isForCommands = isOfACommand(QByteArray("POST ") + path);
            QCOMPARE(isServed(path, agents, port, relay.capability()), !isForCommands);
            QCOMPARE(isServed(path, QHostAddress::LocalHost, relay.commandPort(), relay.commandKey()), isForCommands);
            QVERIFY(!isServed(path, agents, port, relay.commandKey()));
            QVERIFY(!isServed(path, QHostAddress::LocalHost, relay.commandPort(), relay.capability()));
        }
        // A pause shuts out the commands but not the tool server, and afterwards the same command
        // port and key work again.
        relay.pause();
        QVERIFY(!isServed("/ship", QHostAddress::LocalHost, relay.commandPort(), relay.commandKey()));
        QVERIFY(isServed("/mcp", agents, port, relay.capability()));
        relay.resume();
        QVERIFY(isServed("/ship", QHostAddress::LocalHost, relay.commandPort(), relay.commandKey()));
    }

    void passesAQuestionOnHoweverItArrives()
    {
        m_models.reply = ModelReply{200, {}, "data: Hello"};
        Relay relay(m_models, m_chat);
        const QSignalSpy activity(&relay, &Relay::modelActivity);
        // The seed is above 9'223'372'036'854'775'807, the largest signed 64-bit number, and a
        // double can't hold all its digits. Parsing and writing the JSON anew would change it, so
        // this start proves that the text is passed on as it came.
        const QByteArray start =
            R"({"seed":12345678901234567890,"text":)" + ('"' + QByteArray(15'000'000, 'x')) + "\",";
        const QByteArray question = start + R"("stream":true,"model":"deepseek-v4-1-flash-1214"})";
        const QByteArray request = withHead("POST /v1/chat/completions", relay, question);

        QTcpSocket socket;
        socket.connectToHost(agents, relay.start());
        QVERIFY(socket.waitForConnected());
        // The fixed seed gives the same pieces in each run, so a failure can be repeated.
        QRandomGenerator random(1);
        for (qsizetype sent = 0; sent < request.size();) {
            // The first 500 bytes go one at a time, and near the end pieces are small too, so cuts
            // fall in the middle of words where the relay has to recognize something. Sending 15
            // million bytes like that would take far too long.
            const bool isSmall = sent < 500 || sent > request.size() - 100;
            // bounded() gives 1 to 65'535 and never 0, so each round moves on. The minimum keeps
            // the last piece within the request.
            const qsizetype size = std::min<qsizetype>(isSmall ? 1 : random.bounded(1, 65'536), request.size() - sent);
            socket.write(request.constData() + sent, size);
            sent += size;
            // Lets this piece leave before the next one is written, or Qt would join them again.
            QTest::qWait(0);
        }
        QTRY_COMPARE(socket.state(), QTcpSocket::UnconnectedState);
        QCOMPARE(socket.readAll(),
            "HTTP/1.1 200 OK\r\nContent-Type: text/event-stream\r\nConnection: close\r\n\r\ndata: Hello");
        QCOMPARE(m_models.requests.size(), 1);
        const ModelRequest &passed = m_models.requests.first();
        QVERIFY(passed.body.startsWith(start + R"("stream":true,)"));
        // Only the end differs from what was sent: a blank stands before the model, and the effort
        // is added behind it.
        QVERIFY(passed.body.endsWith(R"( "model":"deepseek-v4-1-flash-1214","reasoning_effort":"xhigh"})"));
        QCOMPARE(passed.token, "account");
        QCOMPARE(passed.chat, m_chat.id);
        QCOMPARE(passed.tier, "high");
        // At least one of the two comes before there is a reply, and isSilentOnceStopped depends
        // on that.
        QCOMPARE(activity.size(), 2);
    }

    // The agent sums up a long conversation, and is offered no tools for that.
    void tellsOfASummary()
    {
        m_models.reply = ModelReply{200, {},
            "data: {\"choices\":[{\"delta\":{\"content\":\"Goal: \"}}]}\n\n"
            "data: {\"choices\":[{\"delta\":{\"content\":\"owls\"}}]}\n\ndata: [DONE]\n\n"};
        Relay relay(m_models, m_chat);
        const QSignalSpy summaries(&relay, &Relay::summarized);
        const quint16 port = relay.start();
        // Both questions get the same reply, but only the one without tools is a summary. So there
        // is one signal, with the texts of both events joined.
        for (const QByteArray tools : {R"("tools":[{}],)", ""})
            answerTo(withHead("POST /v1/chat/completions", relay,
                         '{' + tools + R"("stream":true,"model":"deepseek-v4-1-flash-1214"})"),
                port);
        QCOMPARE(summaries, QList<QVariantList>{{u"Goal: owls"_s}});
    }

    void knowsAnAnswerThatWasCutOff_data()
    {
        QTest::addColumn<QByteArray>("events");
        QTest::addColumn<bool>("isCutOff");
        // Here the model merely talks about finish_reason and length. Such words inside the
        // content mustn't count as the end, or the row "whole" would be taken for cut off.
        const QByteArray said = R"(data: {"choices":[{"delta":{"content":"\"finish_reason\":\"length\""}}]})"
                                "\n\n";
        // Follows the event with the reason and has no choices. So the reason isn't in the last
        // event, and a first choice can't be taken for granted.
        const QByteArray count = "data: {\"choices\":[],\"usage\":{}}\n\ndata: [DONE]\n\n";
        const auto end = [](const QByteArray &reason) {
            // Has a blank after the colon and CRLF line ends, unlike the other events, so the
            // relay has to read both forms.
            return "data: {\"choices\":[{\"delta\":{},\"finish_reason\": \"" + reason + "\"}]}\r\n\r\n";
        };
        QTest::newRow("whole") << said + end("stop") + count << false;
        QTest::newRow("cut off") << said + end("length") + count << true;
        QTest::newRow("cut off while thinking") << end("length") << true;
    }
    void knowsAnAnswerThatWasCutOff()
    {
        QFETCH(QByteArray, events);
        Relay relay(m_models, m_chat);
        const quint16 port = relay.start();
        const auto ask = [&](const QByteArray &reply, const QByteArray &tools) {
            m_models.reply = ModelReply{200, {}, reply};
            const QByteArray question = '{' + tools + R"("stream":true,"model":"deepseek-v4-1-flash-1214"})";
            answerTo(withHead("POST /v1/chat/completions", relay, question), port);
        };
        ask(events, R"("tools":[{}],)");
        QTEST(relay.isLastAnswerCutOff(), "isCutOff");
        // A summary is no answer for the user.
        ask("data: {\"choices\":[{\"finish_reason\":\"stop\"}]}\n\n", "");
        // The value of the first answer must stay. In the row "cut off" the "stop" of the summary
        // mustn't turn true into false.
        QTEST(relay.isLastAnswerCutOff(), "isCutOff");
    }

    // Two questions with tools after each summary count as progress. With only one in between, the
    // relay takes it for a loop and reports a single failure within five rounds.
    void summarizesNotForEver()
    {
        m_models.reply = ModelReply{200, {}, "{}"};
        Relay relay(m_models, m_chat);
        const QSignalSpy failures(&relay, &Relay::failed);
        const quint16 port = relay.start();
        const auto ask = [&](const QByteArray &tools) {
            const QByteArray question = '{' + tools + R"("model":"deepseek-v4-1-flash-1214"})";
            answerTo(withHead("POST /v1/chat/completions", relay, question), port);
        };
        const QByteArray tools = R"("tools":[{}],)";
        // The chat grows too long again and again, but there is work in between.
        for (int round = 0; round < 6; ++round) {
            ask("");
            ask(tools);
            ask(tools);
        }
        // Six summaries have passed, more than the five that lead to the failure below. So it
        // isn't their sum that counts but the work between them.
        QCOMPARE(failures.size(), 0);
        for (int round = 0; round < 5; ++round) {
            ask("");
            ask(tools);
        }
        QCOMPARE(failures.size(), 1);
    }

    // Some clients close their side as soon as they have asked. QTcpSocket would close ours as well.
    void answersThoseWhoHaveFinishedSending()
    {
        // Usually far more than a socket takes at once, so the relay must go on writing long after
        // the client has ended its side.
        m_models.reply = ModelReply{200, {}, QByteArray(3'000'000, 'x')};
        Relay relay(m_models, m_chat);
        const QByteArray question = R"({"model":"deepseek-v4-1-flash-1214"})";
        const QByteArray request = withHead("POST /v1/chat/completions", relay, question);
        const quint16 port = relay.start();
        QVERIFY(answerTo(request, port, true).endsWith("\r\n\r\n" + m_models.reply->body));
        // With one byte missing and no more to come, the question can never be complete, so the
        // relay closes without an answer.
        QCOMPARE(answerTo(request.chopped(1), port, true), "");
    }

    void tellsWhyThereIsNoAnswer_data()
    {
        QTest::addColumn<QByteArray>("question");
        QTest::addColumn<int>("status");
        QTest::addColumn<QString>("problem");
        QTest::addColumn<QString>("sentence");
        const QByteArray question = R"({"model":"deepseek-v4-1-flash-1214"})";
        // The model service would give 200 here, so it is the relay itself that refuses.
        QTest::newRow("other model") << R"({"model":"gpt"})"_ba << 200 << QString()
                                     << u"Unsupported model or reasoning effort."_s;
        QTest::newRow("no proof") << question << 200 << u"Not verified."_s << u"Not verified."_s;
        QTest::newRow("busy") << question << 503 << QString() << u"DeepSeek is busy. Try again shortly."_s;
    }
    void tellsWhyThereIsNoAnswer()
    {
        QFETCH(QByteArray, question);
        QFETCH(int, status);
        QFETCH(QString, problem);
        QFETCH(QString, sentence);
        // The body "secret" must show up nowhere: the agent gets the same bare 400 in each row,
        // and the sentence goes only to failed().
        m_models.reply = ModelReply{status, u"30"_s, "secret"};
        m_models.problem = problem;
        Relay relay(m_models, m_chat);
        const QSignalSpy failures(&relay, &Relay::failed);
        const QByteArray answer = answerTo(withHead("POST /v1/chat/completions", relay, question), relay.start());
        QCOMPARE(answer, "HTTP/1.1 400 Error\r\nConnection: close\r\n\r\n");
        QCOMPARE(failures.size(), 1);
        QCOMPARE(failures[0][0], sentence);
    }

    // Neither a question during a pause nor one that contains the relay's own key may reach the
    // model. The agent gets the bare 400, but unlike in tellsWhyThereIsNoAnswer the user hears
    // nothing.
    void asksNothingThatNobodyWantsToKnow()
    {
        for (const bool isRehearsal : {false, true}) {
            Relay relay(m_models, m_chat);
            const QSignalSpy failures(&relay, &Relay::failed);
            const QString text = isRehearsal ? relay.capability() : "Hello";
            // The pause comes before start(), which mustn't undo it.
            if (!isRehearsal)
                relay.pause();
            const QByteArray question =
                R"({"model":"deepseek-v4-1-flash-1214","text":)" + ('"' + text.toUtf8() + "\"}");
            const QByteArray answer = answerTo(withHead("POST /v1/chat/completions", relay, question), relay.start());
            QCOMPARE(answer, "HTTP/1.1 400 Error\r\nConnection: close\r\n\r\n");
            QCOMPARE(m_models.requests.size(), 0);
            QCOMPARE(failures.size(), 0);
        }
    }

    // Else the model would go on at the user's cost, and a late failure would end a turn that is well.
    void givesUpWhatNobodyAwaits()
    {
        Relay relay(m_models, m_chat);
        const QSignalSpy failures(&relay, &Relay::failed);
        QTcpSocket socket;
        socket.connectToHost(agents, relay.start());
        QVERIFY(socket.waitForConnected());
        socket.write(withHead("POST /v1/chat/completions", relay, R"({"model":"deepseek-v4-1-flash-1214"})"));
        // Without this wait the connection could break before there is a question to give up.
        QTRY_COMPARE(m_models.waiting, 1);
        // A normal close looks like a client that has only finished sending, and such a client
        // still gets its answer. Lingering for 0 seconds makes the close a reset, which tells that
        // nobody listens any more. It must be set before abort(), as the descriptor is gone
        // afterwards.
        const linger atOnce{1, 0};
        ::setsockopt(int(socket.socketDescriptor()), SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
        socket.abort();
        QTRY_COMPARE(m_models.waiting, 0);
        QCOMPARE(failures.size(), 0);
    }

    void isSilentOnceStopped()
    {
        Relay relay(m_models, m_chat);
        const QSignalSpy failures(&relay, &Relay::failed);
        const QByteArray question = R"({"model":"deepseek-v4-1-flash-1214"})";
        const quint16 port = relay.start();
        // Queued, so stop() runs from the event loop and not inside the relay's own code that
        // sends the signal. By then the one request counted below has gone out.
        connect(&relay, &Relay::modelActivity, &relay, &Relay::stop, Qt::QueuedConnection);
        QCOMPARE(answerTo(withHead("POST /v1/chat/completions", relay, question), port), "");
        QCOMPARE(m_models.requests.size(), 1);
        QCOMPARE(failures.size(), 0);
        // The relay no longer listens, so even connecting fails.
        QCOMPARE(answerTo("GET /mcp ", port), "no connection");
    }

    void canBeStoppedByWhoHearsOfAFailure()
    {
        m_models.reply = ModelReply{503, {}, {}};
        const QByteArray question = R"({"model":"deepseek-v4-1-flash-1214"})";
        for (const bool isEarly : {false, true}) {
            Relay relay(m_models, m_chat);
            const QSignalSpy failures(&relay, &Relay::failed);
            // A direct connection: stop() runs while the relay is still inside its own signal. The
            // agent gets nothing at all, not even the 400, as its connection is already gone.
            connect(&relay, &Relay::failed, &relay, &Relay::stop);
            // modelResponse comes before failed, so a relay stopped at this point must keep the
            // failure to itself.
            if (isEarly)
                connect(&relay, &Relay::modelResponse, &relay, &Relay::stop);
            QCOMPARE(answerTo(withHead("POST /v1/chat/completions", relay, question), relay.start()), "");
            QCOMPARE(failures.size(), isEarly ? 0 : 1);
        }
    }
};

QTEST_GUILESS_MAIN(RelayTest)
#include "RelayTest.moc"
