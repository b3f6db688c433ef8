#include "engine/agent/WorkerPermissions.h"

#include "tests/resultOf.h"
#include "tests/TableHttp.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QTcpServer>

static const QByteArray command = R"({"id":"per_1","sessionID":"s","permission":"bash","tool":{"callID":"a"},)"
                                  R"("metadata":{"command":"ls","description":"Look"}})";

class WorkerPermissionsTest : public QObject
{
    Q_OBJECT

private slots:
    void answersOnlyWhatIsCertain_data()
    {
        QTest::addColumn<QByteArray>("list");
        QTest::addColumn<QString>("id");
        QTest::newRow("the same, worded anew") << '[' + command + ']' << "per_1";
        QTest::newRow("two of them") << '[' + command + ',' + command + ']' << "";
        QTest::newRow("another command") << '[' + QByteArray(command).replace("ls", "rm") + ']' << "";
        QTest::newRow("another conversation") << '[' + QByteArray(command).replace("\"s\"", "\"t\"") + ']' << "";
        QTest::newRow("another call") << '[' + QByteArray(command).replace("\"a\"", "\"b\"") + ']' << "";
        QTest::newRow("a name that leads elsewhere")
            << '[' + QByteArray(command).replace("per_1", "per_1/../x") + ']' << "";
        QTest::newRow("no list") << QByteArray("{}") << "";
    }
    void answersOnlyWhatIsCertain()
    {
        QFETCH(QByteArray, list);
        const QJsonObject toolCall{
            {"toolCallId", "a"}, {"kind", "execute"}, {"rawInput", QJsonObject{{"command", "ls"}}}};
        const Approval approval = Approval::make(1, toolCall, "/p", "once", "reject");
        QTEST(WorkerPermissions::pendingID(list, "s", approval), "id");

        TableHttp http;
        http.answers["/permission"] = {200, {}, list};
        http.answers["/permission/per_1/reply"] = {200, {}, "true"};
        const WorkerPermissions permissions(http, "/my project");
        QVERIFY(
            resultOf(within(std::chrono::seconds(5), permissions.reconcile("s", approval, true, [] { return true; }))));
        QFETCH(QString, id);
        QCOMPARE(http.requests.size(), id.isEmpty() ? 1 : 2);
        QCOMPARE(http.requests[0].url.query(QUrl::FullyEncoded), "directory=%2Fmy%20project");
        if (!id.isEmpty())
            QCOMPARE(http.requests[1].url.path(), "/permission/per_1/reply");
    }

    void showsWhatWaits_data()
    {
        QTest::addColumn<QByteArray>("list");
        QTest::addColumn<QString>("details");
        QTest::newRow("command") << '[' + command + ']' << "ls";
        QTest::newRow("edit") << QByteArray(
                                     R"([{"id":"per_2","sessionID":"s","permission":"edit","tool":{"callID":"a"},)"
                                     R"("metadata":{"filepath":"/p/a.txt","diff":"@@ -1 +1 @@"}}])")
                              << "@@ -1 +1 @@";
        QTest::newRow("edit of several files")
            << QByteArray(R"([{"id":"per_2","sessionID":"s","permission":"edit","tool":{"callID":"a"},)"
                          R"("metadata":{"filepath":"/p/a.txt","files":[],"diff":"@@ -1 +1 @@"}}])")
            << "ambiguous";
        QTest::newRow("something else") << '[' + QByteArray(command).replace("bash", "skill") + ']' << "ambiguous";
        QTest::newRow("nothing here") << '[' + QByteArray(command).replace("\"s\"", "\"t\"") + ']' << "nothing";
    }
    void showsWhatWaits()
    {
        QFETCH(QByteArray, list);
        TableHttp http;
        http.answers["/permission"] = {200, {}, list};
        const WorkerPermissions permissions(http, "/p");
        QString details = "ambiguous";
        try {
            const std::optional<Approval> approval = resultOf(permissions.waiting("s"));
            details = approval ? approval->details : "nothing";
        } catch (const Problem &) {
        }
        QTEST(details, "details");
    }

    void knowsWhetherTheAgentWorks()
    {
        TableHttp http;
        const WorkerPermissions permissions(http, "/p");
        const auto isBusy = [&](const QByteArray &status) {
            http.answers["/session/status"] = {200, {}, status};
            return resultOf(permissions.isBusy("s"));
        };
        QVERIFY(isBusy(R"({"s":{"type":"busy"}})"));
        QVERIFY(isBusy(R"({"s":{"type":"retry"}})"));
        QVERIFY(!isBusy(R"({"t":{"type":"busy"}})"));
    }

    void keepsThePortForTheAgent()
    {
        TableHttp http;
        const WorkerPermissions permissions(http, "/p");
        QTcpServer other, agent;
        QVERIFY(!other.listen(QHostAddress::AnyIPv4, permissions.port()));
        QVERIFY(!other.listen(QHostAddress::Any, permissions.port()));
        QVERIFY(agent.listen(permissions.address(), permissions.port()));
        QVERIFY(WorkerPermissions(http, "/p").address() != permissions.address());
    }
};

QTEST_GUILESS_MAIN(WorkerPermissionsTest)
#include "WorkerPermissionsTest.moc"
