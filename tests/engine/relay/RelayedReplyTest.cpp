/*
 * Sends a chat question over HTTP to a Relay that works with Near and a LocalBackend, and checks
 * what comes back to the agent, what the user is told and what is counted. spoil() makes the
 * backend misbehave in a named way. A spoilt reply must end as an empty 400 for the agent and one
 * sentence for the user.
 */
#include "engine/inference/LocalTokens.h"
#include "engine/inference/Near.h"
#include "engine/relay/Relay.h"
#include "platform/agentAddress.h"
#include "tests/LocalBackend.h"
#include "tests/resultOf.h"

#include <QSignalSpy>
#include <QTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// The whole way of a reply: model service, worker, relay, agent.
class RelayedReplyTest : public QObject
{
    Q_OBJECT

    LocalBackend m_local;
    LocalTokens m_tokens;
    // Uses m_local, which must therefore be declared above it: members are initialized in the
    // order of their declaration.
    const RelayChat m_chat{.id = QUuid::createUuid(), .token = m_local.token()};

    // What the agent gets.
    Task<HttpReply> ask(Relay &relay)
    {
        // Starts the relay as well, so use it once for each relay and connect spies and timers
        // before.
        const QUrl url(u"http://%1:%2/v1/chat/completions"_s.arg(agentAddress).arg(relay.start()));
        HttpRequest request{.url = url, .method = "POST"};
        request.headers = {{"Authorization", "Bearer " + relay.capability().toUtf8()}};
        request.body = R"({"model":"deepseek-v4-1-flash-1214","messages":[{"role":"user","content":"hello"}]})";
        return m_local.http.send(request);
    }

private slots:
    // All tests share m_local. This also runs after a failed test, so its fault doesn't spread to
    // the next.
    void cleanup() { m_local.spoil({}); }

    void reachesTheAgentAndIsCounted()
    {
        Near near(m_local.backend, m_tokens);
        Relay relay(near, m_chat);
        const HttpReply reply = resultOf(ask(relay));
        QCOMPARE(reply.status, 200);
        QVERIFY(reply.body.contains("practice model"));
        QVERIFY(m_tokens.output() > 0);
        QVERIFY(resultOf(m_local.backend.requestAccount("account", {}, m_local.token())).usage->used > 0);
    }

    void isHeldBackWithoutProof_data()
    {
        // The name of each row is also the order for spoil(), so renaming a row changes what it
        // tests.
        QTest::addColumn<QString>("sentence");
        QTest::newRow("quote") << u"Couldn’t verify NEAR hardware. Your message wasn’t sent."_s;
        QTest::newRow("collateral")
            << u"Hardware verification data is temporarily unavailable. Your message wasn’t sent. "
               "Try again shortly."_s;
        QTest::newRow("signature") << u"Couldn’t verify NEAR’s reply signature. The reply was discarded."_s;
        QTest::newRow("key") << u"Couldn’t verify NEAR’s reply signature. The reply was discarded."_s;
        QTest::newRow("status 503 120") << u"DeepSeek is busy. Try again shortly."_s;
        QTest::newRow("status 413") << u"This chat is longer than the model can read. Start a new chat, or give the "
                                       "model a larger context."_s;
    }
    void isHeldBackWithoutProof()
    {
        QFETCH(QString, sentence);
        m_local.spoil(QTest::currentDataTag());
        Near near(m_local.backend, m_tokens);
        Relay relay(near, m_chat);
        const QSignalSpy failures(&relay, &Relay::failed);
        const HttpReply reply = resultOf(ask(relay));
        QCOMPARE(reply.status, 400);
        QCOMPARE(reply.body, QByteArray());
        QCOMPARE(failures.size(), 1);
        QCOMPARE(failures[0][0], sentence);
    }

    void isNotAwaitedOnceTheTurnIsStopped()
    {
        m_local.spoil("silent");
        Near near(m_local.backend, m_tokens);
        Relay stopped(near, m_chat);
        const QSignalSpy failures(&stopped, &Relay::failed);
        // The backend is silent, so the question is still open after a second. stop() then cuts
        // the connection, and the client gets a Problem instead of a reply.
        QTimer::singleShot(1s, &stopped, &Relay::stop);
        QVERIFY_THROWS_EXCEPTION(Problem, resultOf(ask(stopped)));
        QCOMPARE(failures.size(), 0);

        m_local.spoil({});
        // Works with the same Near, which mustn't be blocked by the question that was given up.
        Relay next(near, m_chat);
        QCOMPARE(resultOf(ask(next)).status, 200);
    }
};

QTEST_GUILESS_MAIN(RelayedReplyTest)
#include "RelayedReplyTest.moc"
