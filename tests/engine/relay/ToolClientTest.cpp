/*
 * Has a Node client connect to the relay's tool server, list the tools and call one of them, then
 * compares all that it reports. Without the npm packages the test is skipped.
 */
#include "tests/engine/relay/ToolClient.h"

#include <QTest>

using namespace Qt::StringLiterals;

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
        if (!ToolClient::isInstalled())
            QSKIP("The npm packages of this folder are missing. They come with the build.");
        NoModels models;
        Relay relay(models, {});
        relay.native = {{u"web_fetch"_s, &search}, {u"search_chats"_s, &search}};
        const QJsonObject told =
            ToolClient::call(relay, R"([{"name": "search_chats", "arguments": {"query": "owls"}}])");
        // The tools are expected in the order of their names, not in the order in which they were
        // set. The text "About owls" shows that the arguments reached search().
        QCOMPARE(QJsonDocument(told), QJsonDocument::fromJson(R"({
            "server": "morvik",
            "tools": ["search_chats", "web_fetch"],
            "answers": [{"content": [{"type": "text", "text": "About owls"}]}]
        })"));
    }
};

QTEST_GUILESS_MAIN(ToolClientTest)
#include "ToolClientTest.moc"
