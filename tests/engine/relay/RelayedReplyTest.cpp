#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "engine/inference/LocalTokens.h"
#include "engine/inference/Near.h"
#include "engine/relay/Relay.h"
#include "platform/NetworkHttp.h"
#include "platform/Settings.h"
#include "tests/LocalServices.h"
#include "tests/resultOf.h"

#include <QSignalSpy>

using namespace Qt::StringLiterals;

/// The whole way of a reply: model service, worker, relay, agent.
class RelayedReplyTest : public QObject
{
    Q_OBJECT

    LocalServices m_services;
    BackendSettings m_told = BackendSettings::load();
    Settings m_settings{m_services.folder().path("settings.ini")};
    NetworkHttp m_http{m_told.ownCertificate()};
    Backend m_backend{m_http, m_settings, m_told.address};

    // What the agent gets, and what the user reads of a failure.
    std::pair<HttpReply, QString> ask()
    {
        LocalTokens tokens;
        Near near(m_backend, tokens);
        Relay relay(near, {.id = QUuid::createUuid(), .token = m_services.token()});
        const QSignalSpy failures(&relay, &Relay::failed);
        const QUrl url(u"http://127.0.0.1:%1/v1/chat/completions"_s.arg(relay.start()));
        HttpRequest request{.url = url, .method = "POST"};
        request.headers = {{"Authorization", "Bearer " + relay.capability().toUtf8()}};
        request.body = R"({"model":"deepseek-v4-1-flash-1214","messages":[{"role":"user","content":"hello"}]})";
        const HttpReply reply = resultOf(m_http.send(request));
        return {reply, failures.isEmpty() ? QString() : failures[0][0].toString()};
    }

private slots:
    void reachesTheAgentAndIsSettled()
    {
        const auto [reply, failure] = ask();
        QCOMPARE(failure, QString());
        QCOMPARE(reply.status, 200);
        QVERIFY(reply.body.contains("practice model"));
        QVERIFY(resultOf(m_backend.requestAccount("account", {}, m_services.token())).usage->used > 0);
    }

    void isHeldBackWithoutProof_data()
    {
        QTest::addColumn<QString>("sentence");
        QTest::newRow("quote") << u"Couldn’t verify NEAR hardware. Your message wasn’t sent."_s;
        QTest::newRow("collateral")
            << u"Hardware verification data is temporarily unavailable. Your message wasn’t sent. "
               "Try again shortly."_s;
        QTest::newRow("key") << u"Couldn’t verify NEAR’s reply signature. The reply was discarded."_s;
        QTest::newRow("status 503 120") << u"DeepSeek is busy. Try again shortly."_s;
    }
    void isHeldBackWithoutProof()
    {
        QFETCH(QString, sentence);
        m_services.spoil(QTest::currentDataTag());
        const auto [reply, failure] = ask();
        m_services.spoil({});
        QCOMPARE(failure, sentence);
        QCOMPARE(reply.status, 400);
        QCOMPARE(reply.body, QByteArray());
    }
};

QTEST_GUILESS_MAIN(RelayedReplyTest)
#include "RelayedReplyTest.moc"
