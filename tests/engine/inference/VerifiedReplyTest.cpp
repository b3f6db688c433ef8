#include "engine/inference/Near.h"

#include "base/Timing.h"
#include "engine/backend/Backend.h"
#include "engine/backend/BackendSettings.h"
#include "engine/inference/LocalTokens.h"
#include "platform/Settings.h"
#include "tests/LocalServices.h"
#include "tests/resultOf.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// With the real worker and the services of this machine.
class VerifiedReplyTest : public QObject
{
    Q_OBJECT

    LocalServices m_services;
    BackendSettings m_place = BackendSettings::load();
    NetworkHttp m_http{m_place.ownCertificate()};
    Settings m_settings{m_services.folder().path() + "/settings.ini"};
    Backend m_backend{m_http, m_settings, m_place.address};
    LocalTokens m_tokens;

    static Task<ModelReply> ask(ModelService &models, const QString &token)
    {
        return models.send({
            .token = token,
            .chat = QUuid::createUuid(),
            .body = R"({"model":"deepseek-v4-1-flash-1214","messages":[{"role":"user","content":"Hello"}]})",
        });
    }

private slots:
    void cleanup() { m_services.spoil(""); }

    void bringsAReplyAndItsCost()
    {
        Near near(m_backend, m_tokens);
        const ModelReply reply = resultOf(ask(near, m_services.token()));
        QCOMPARE(reply.status, 200);
        QVERIFY(QJsonDocument::fromJson(reply.body)["choices"][0]["message"]["content"].isString());
        QVERIFY(m_tokens.output() > 0);
        const Account account = resultOf(m_backend.requestAccount(u"account"_s, {}, m_services.token()));
        QVERIFY(account.usage->used > 0);
    }

    void handsOnNothingThatIsNotProven_data()
    {
        QTest::addColumn<QByteArray>("fault");
        QTest::addColumn<QString>("beginning");
        QTest::newRow("hardware") << "quote"_ba
                                  << "Couldn’t verify NEAR hardware.";
        QTest::newRow("data to check it with") << "collateral"_ba
                                               << "Hardware verification data is";
        QTest::newRow("signature") << "signature"_ba
                                   << "Couldn’t verify NEAR’s reply signature.";
    }
    void handsOnNothingThatIsNotProven()
    {
        QFETCH(QByteArray, fault);
        QFETCH(QString, beginning);
        m_services.spoil(fault);
        Near near(m_backend, m_tokens);
        const QString problem = problemOf(ask(near, m_services.token()));
        QVERIFY2(problem.startsWith(beginning), qPrintable(problem));
    }

    void tellsWhenTheServiceIsBusy()
    {
        m_services.spoil("status 503 120");
        Near near(m_backend, m_tokens);
        const ModelReply reply = resultOf(ask(near, m_services.token()));
        QCOMPARE(reply.status, 503);
        QCOMPARE(reply.retryAfter, u"120"_s);
    }

    void canBeGivenUpWhileTheServiceIsSilent()
    {
        m_services.spoil("silent");
        Near near(m_backend, m_tokens);
        QVERIFY(!resultOf(within(1s, ask(near, m_services.token()))));
        m_services.spoil("");
        QCOMPARE(resultOf(ask(near, m_services.token())).status, 200);
    }
};

QTEST_GUILESS_MAIN(VerifiedReplyTest)
#include "VerifiedReplyTest.moc"
