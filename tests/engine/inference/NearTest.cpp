#include "engine/inference/Near.h"

#include "base/Timing.h"
#include "engine/backend/Backend.h"
#include "engine/inference/LocalTokens.h"
#include "platform/Settings.h"
#include "tests/resultOf.h"
#include "tests/TableHttp.h"

#include <QJsonDocument>
#include <QTemporaryDir>

#include <csignal>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// With a worker that does what the request's body asks for.
class NearTest : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    Settings m_settings{m_folder.filePath("settings.ini")};
    TableHttp m_http;
    Backend m_backend{m_http, m_settings, QUrl("https://backend.invalid")};
    LocalTokens m_tokens;
    Near m_near{m_backend, m_tokens};

    Task<ModelReply> ask(const QByteArray &body)
    {
        return m_near.send({.token = u"key"_s, .chat = QUuid::createUuid(), .body = body});
    }

private slots:
    void initTestCase() { qputenv("BRINDLARK_RESOURCES", QFINDTESTDATA("resources").toUtf8()); }

    void tellsTheWorkerWhatItNeeds()
    {
        const ModelRequest request{
            .token = u"key"_s, .chat = QUuid::createUuid(), .tier = "high", .body = "{\"echo\":\n1}"};
        const auto told = [&](const ModelRequest &request) {
            return QJsonDocument::fromJson(resultOf(m_near.send(request)).body).object();
        };
        const QJsonObject first = told(request);
        const QJsonObject second = told(request);
        ModelRequest other{.token = u"key"_s, .chat = QUuid::createUuid(), .scheduled = true, .body = "{\"echo\":1}"};
        const QJsonObject third = told(other);

        QCOMPARE(first["token"], "key");
        QCOMPARE(first["tier"], "high");
        QCOMPARE(first["scheduled"], false);
        QCOMPARE(first["device"], m_backend.installation());
        QCOMPARE(first["env"], QJsonObject());
        QCOMPARE(first["salt"].toString().size(), 44);
        QCOMPARE(second["salt"], first["salt"]);
        QCOMPARE(second["launch"], first["launch"]);
        QVERIFY(second["meter"] != first["meter"]);
        QCOMPARE(second["pid"], first["pid"]);
        QVERIFY(third["salt"] != first["salt"]);
        QVERIFY(!third.contains("tier"));
        QCOMPARE(third["scheduled"], true);
    }

    void handsOnWhatTheServiceAnswers()
    {
        const ModelReply busy = resultOf(ask(R"({"answer":{"status":429,"retry":"30"}})"));
        QCOMPARE(busy.status, 429);
        QCOMPARE(busy.retryAfter, u"30"_s);
        QVERIFY(busy.body.isEmpty());
        const ModelReply done = resultOf(ask(R"({"answer":{"status":200,"data":"é\n"}})"));
        QCOMPARE(done.body, "é\n");
        QVERIFY(!done.retryAfter);
    }

    void countsAndSettlesAReply()
    {
        const auto answer = [](int input) {
            return R"({"answer":{"status":200,"data":"x","usage":{"input":%1,"output":7}}})"_ba.replace(
                "%1", QByteArray::number(input));
        };
        m_http.requests.clear();
        resultOf(ask(answer(0)));
        QVERIFY(m_http.requests.isEmpty());
        resultOf(ask(answer(5)));
        QCOMPARE(m_http.requests.size(), 1);
        QCOMPARE(m_http.requests[0].url.path(), "/usage/settle");
        QCOMPARE(m_tokens.input(), 5);
        QCOMPARE(m_tokens.output(), 14);
    }

    void explainsWhyThereIsNoReply_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QString>("beginning");
        QTest::newRow("no body") << QByteArray() << "Missing chat credentials.";
        QTest::newRow("hardware") << R"({"answer":{"status":0,"stage":"attestation","data":"x"}})"_ba
                                  << "Couldn’t verify NEAR hardware.";
        QTest::newRow("data") << R"({"answer":{"status":0,"stage":"collateral"}})"_ba
                              << "Hardware verification data";
        QTest::newRow("signature") << R"({"answer":{"status":0,"stage":"signature"}})"_ba
                                   << "Couldn’t verify NEAR’s reply signature.";
        QTest::newRow("no reason") << R"({"answer":{"status":-1}})"_ba
                                   << "NEAR AI didn’t return";
        QTest::newRow("no status") << R"({"answer":{"data":"x"}})"_ba
                                   << "NEAR AI didn’t return";
        QTest::newRow("no JSON") << R"({"say":["oh\n"]})"_ba
                                 << "NEAR AI didn’t return";
        QTest::newRow("dead worker") << R"({"say":["oh"],"exit":1})"_ba
                                     << "The inference helper closed";
        QTest::newRow("endless") << R"({"say":[32000001]})"_ba
                                 << "Inference reply too large.";
    }
    void explainsWhyThereIsNoReply()
    {
        QFETCH(QByteArray, body);
        QFETCH(QString, beginning);
        const QString problem = problemOf(ask(body));
        QVERIFY2(problem.startsWith(beginning), qPrintable(problem));
        QCOMPARE(resultOf(ask(R"({"answer":{"status":200,"data":"again"}})")).body, "again");
    }

    void carriesLargeTexts()
    {
        QByteArray body = R"({"letters":10000000,"rest":"%"})";
        body.replace("%", QByteArray(15'000'000, 'x'));
        QCOMPARE(resultOf(ask(body)).body.size(), 10'000'000);
    }

    void endsTheWorkerWhenGivenUp()
    {
        const auto pid = [this] {
            return pid_t(QJsonDocument::fromJson(resultOf(ask(R"({"echo":1})")).body)["pid"].toInt());
        };
        const pid_t first = pid();
        QVERIFY(!resultOf(within(100ms, m_near.send({.token = u"key"_s, .body = R"({"silent":1})"}))));
        QTRY_VERIFY(kill(first, 0) != 0);
        QVERIFY(pid() != first);
    }

    void needsItsScript() { QVERIFY_THROWS_EXCEPTION(Problem, InferenceWorker(u"missing"_s)); }
};

QTEST_GUILESS_MAIN(NearTest)
#include "NearTest.moc"
