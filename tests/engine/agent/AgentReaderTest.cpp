#include "engine/agent/AgentReader.h"

#include <QTest>

// What the real agent wrote, shortened.
static const QByteArray recorded =
    R"({"jsonrpc":"2.0","id":2,"result":{"sessionId":"ses_1","configOptions":[{"id":"model","currentValue":"a"},{"id":"model","currentValue":"b"}]}}
no message

{"jsonrpc":"2.0","method":"session/update","params":{"update":{"sessionUpdate":"agent_message_chunk","content":{"type":"text","text":"half \ud83d emoji"}}}}
{"jsonrpc":"2.0","method":"session/update","params":{"update":{"sessionUpdate":"tool_call","toolCallId":"a","title":"bash","kind":"execute","locations":[{"path":"/p"}],"rawInput":{"cwd":"/p"}}}}
{"jsonrpc":"2.0","method":"session/update","params":{"update":{"sessionUpdate":"tool_call_update","toolCallId":"a","title":"pwd","status":"in_progress","locations":[{"path":"/p/sub"}],"rawInput":{"command":"pwd"},"content":[{"type":"content","content":{"type":"text","text":"/p/sub\n"}}]}}}
{"jsonrpc":"2.0","method":"session/update","params":{"update":{"sessionUpdate":"tool_call_update","toolCallId":"a","title":"pwd","status":"completed","rawOutput":{"output":"","metadata":{"exit":0}}}}}
{"jsonrpc":"2.0","method":"session/update","params":{"update":{"sessionUpdate":"tool_call_update","toolCallId":"a","title":"pwd","status":"completed","rawOutput":{"output":"","metadata":{"exit":3}}}}}
{"jsonrpc":"2.0","method":"session/update","params":{"update":{"sessionUpdate":"tool_call_update","toolCallId":"a","title":"pwd","status":"completed","rawOutput":{"output":"","metadata":{"exit":null}}}}}
{"jsonrpc":"2.0","id":0,"method":"session/request_permission","params":{"sessionId":"ses_1","toolCall":{"toolCallId":"a"},"options":[{"optionId":"always","kind":"allow_always"},{"optionId":"once","kind":"allow_once"}]}}
{"jsonrpc":"2.0","id":1,"method":"fs/read_text_file","params":{}}
{"jsonrpc":"2.0","method":"other/news"}
{"jsonrpc":"2.0","id":3,"error":{"code":-32603,"message":"Internal error: Bad Request"}}
{"jsonrpc":"2.0","id":3,"error":{"code":-32603,"message":""}}
{"jsonrpc":"2.0","method":"session/update","params":{"update":{"sessionUpdate":"tool_call","toolCallId":"b","title":"morvik_ask_question","rawInput":{"question":"Which?","options":["A","B"]}}}}
{"jsonrpc":"2.0","id":3,"error":{"code":-32603,"message":"Internal error: Type validation failed: Value: {}.\nError message: [\n  {\n"}}
{"jsonrpc":"2.0","method":"session/update","params":{"update":{"sessionUpdate":"tool_call_update","toolCallId":"a","title":"Invalid Tool","status":"completed","rawOutput":{"output":"","metadata":{"truncated":false}}}}}
)";

class AgentReaderTest : public QObject
{
    Q_OBJECT

private slots:
    void understandsWhatComesInAnyPieces_data()
    {
        QTest::addColumn<int>("pieceSize");
        QTest::newRow("bytes") << 1;
        QTest::newRow("pieces") << 100;
        QTest::newRow("at once") << 100'000;
    }
    void understandsWhatComesInAnyPieces()
    {
        QFETCH(int, pieceSize);
        AgentReader reader("/p");
        QList<AgentMessage> messages;
        connect(&reader, &AgentReader::arrived, this, [&](const QList<AgentMessage> &more) { messages += more; });
        for (qsizetype i = 0; i < recorded.size(); i += pieceSize)
            reader.read(recorded.mid(i, pieceSize));

        QCOMPARE(messages.size(), 14);
        QCOMPARE(std::get<AgentAnswer>(messages[0]).models, QStringList({"a", "b"}));
        QCOMPARE(std::get<AgentText>(messages[1]).piece, QStringLiteral("half \uFFFD emoji"));
        QCOMPARE(std::get<ToolUpdate>(messages[2]).commandFolder, "");
        const auto &update = std::get<ToolUpdate>(messages[3]);
        QCOMPARE(update.commandFolder, "/p/sub");
        QCOMPARE(update.input, (ToolInput{"", "pwd"}));
        QCOMPARE(std::get<ToolUpdate>(messages[4]).state, ToolUpdate::State::completed);
        QCOMPARE(std::get<ToolUpdate>(messages[5]).state, ToolUpdate::State::failed);
        QCOMPARE(std::get<ToolUpdate>(messages[6]).state, ToolUpdate::State::failed); // It took too long.
        QCOMPARE(std::get<PermissionRequest>(messages[7]).approval.allow, "once");
        QCOMPARE(std::get<UnknownRequest>(messages[8]).id, 1);
        QCOMPARE(std::get<AgentAnswer>(messages[9]).problem, "Internal error: Bad Request");
        QCOMPARE(std::get<AgentAnswer>(messages[10]).problem, "OpenCode request failed.");
        QCOMPARE(std::get<ToolUpdate>(messages[11]).input, (ToolInput{"", "Which?\nA\nB"}));
        QCOMPARE(std::get<AgentAnswer>(messages[12]).problem, "The agent couldn’t read the model’s reply. Try again.");
        QCOMPARE(std::get<ToolUpdate>(messages[13]).state, ToolUpdate::State::failed); // Nothing has run.
    }

    void givesUpOnALineWithoutEnd()
    {
        AgentReader reader("/p");
        int floods = 0;
        connect(&reader, &AgentReader::flooded, this, [&] { ++floods; });
        const QByteArray piece(1'000'000, 'x');
        for (int i = 0; i < 32; ++i)
            reader.read(piece);
        QCOMPARE(floods, 0);
        reader.read(piece);
        reader.read(piece);
        QCOMPARE(floods, 1);
    }
};

QTEST_GUILESS_MAIN(AgentReaderTest)
#include "AgentReaderTest.moc"
