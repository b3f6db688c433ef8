#include "engine/relay/Relay.h"
#include "platform/ChildProcess.h"
#include "tests/resultOf.h"

#include <QJsonDocument>
#include <QSignalSpy>

using namespace Qt::StringLiterals;

/// Lets a client that isn't ours talk to the relay, so that both can't have misunderstood the protocol alike.
class ToolClientTest : public QObject
{
    Q_OBJECT

    struct NoModels final : ModelService
    {
        Task<ModelReply> send(ModelRequest) override { throw Problem(u"There is no model."_s); }
    };

    static Task<QJsonObject> search(QJsonObject arguments)
    {
        co_return QJsonObject{{u"type"_s, u"text"_s}, {u"text"_s, "About " + arguments[u"query"].toString()}};
    }

private slots:
    void greetsAndCallsATool()
    {
        if (QFINDTESTDATA("node_modules/@modelcontextprotocol").isEmpty())
            QSKIP("The npm packages of this folder are missing. They come with the build.");
        NoModels models;
        Relay relay(models, {});
        relay.native = {{u"web_fetch"_s, &search}, {u"search_chats"_s, &search}};
        const QByteArray address = "http://127.0.0.1:" + QByteArray::number(relay.start()) + "/mcp";

        QByteArray output, errors;
        ChildProcess client(
            {"/usr/bin/env", {"node", QFINDTESTDATA("toolClient.mjs").toUtf8(), address, relay.capability().toUtf8()},
                {"PATH=" + qgetenv("PATH")}},
            [&](const QByteArray &bytes) { output += bytes; }, [&](const QByteArray &bytes) { errors += bytes; });
        QSignalSpy ended(&client, &ChildProcess::ended);
        QVERIFY(ended.wait(30'000));
        QCOMPARE(errors, "");
        QCOMPARE(QJsonDocument::fromJson(output), QJsonDocument::fromJson(R"({
            "server": "morvik",
            "tools": ["search_chats", "web_fetch"],
            "answer": {"content": [{"type": "text", "text": "About owls"}]}
        })"));
    }
};

QTEST_GUILESS_MAIN(ToolClientTest)
#include "ToolClientTest.moc"
