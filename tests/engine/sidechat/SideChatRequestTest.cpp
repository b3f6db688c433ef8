/*
 * Checks both directions of a side chat: question() turns the lines, model, effort and standalone
 * flag of a SideChatRequest into a JSON body, and reply() turns the model's JSON into text or
 * throws a Problem. The first two tests read the body back as JSON and look at the messages in it.
 * The last wraps hand-written choices in a reply and compares either the text or the sentence of
 * the Problem.
 */
#include "engine/sidechat/SideChatRequest.h"

#include "base/Problem.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTest>

class SideChatRequestTest : public QObject
{
    Q_OBJECT

private:
    // A body that is not valid JSON gives an empty object, so it shows up as missing values in the
    // comparisons.
    static QJsonObject bodyOf(const SideChatRequest &request)
    {
        return QJsonDocument::fromJson(request.question().body).object();
    }

private slots:
    void sendsTheSystemMessageAndTheLast21Lines()
    {
        SideChatRequest request{.lines = {}, .prompts = PromptSet::builtIn()};
        for (int number = 0; number <= 30; ++number)
            request.lines.append({.user = number % 2 == 0, .text = QString::number(number)});
        const QJsonObject body = bodyOf(request);
        // The request sets no model, so this is the name sent for the default one.
        QCOMPARE(body["model"], "deepseek-v4-1-flash-1214");
        QCOMPARE(body["stream"], false);
        const QJsonArray messages = body["messages"].toArray();
        QCOMPARE(messages.size(), 22);
        QCOMPARE(messages[0]["role"], "system");
        QCOMPARE(messages[1], QJsonObject({{"role", "user"}, {"content", "10"}}));
        QCOMPARE(messages[2], QJsonObject({{"role", "assistant"}, {"content", "11"}}));
        QCOMPARE(messages[21], QJsonObject({{"role", "user"}, {"content", "30"}}));
    }

    void theSystemMessageFitsTheChat_data()
    {
        QTest::addColumn<bool>("standalone");
        QTest::addColumn<ChatModel>("model");
        QTest::addColumn<Effort>("effort");
        QTest::addColumn<QString>("beginning");
        QTest::addColumn<QString>("ending");
        const QString general = "You are Brindlark, a helpful general-purpose assistant.";
        // A chat that is not standalone is told that it is a side chat. The rows below show that
        // effort adds a sentence for the uncensored model only, and none at low.
        QTest::newRow("tab") << false << ChatModel::privateAI << Effort::high
                             << "You are Brindlark in a separate side chat."
                             << "";
        QTest::newRow("private") << true << ChatModel::privateAI << Effort::high << general << "";
        QTest::newRow("uncensored, low") << true << ChatModel::uncensored << Effort::low << general << "";
        QTest::newRow("uncensored, medium")
            << true << ChatModel::uncensored << Effort::medium << general << " Think briefly before you answer.";
        QTest::newRow("uncensored, high") << true << ChatModel::uncensored << Effort::high << general
                                          << " Think carefully and thoroughly before you answer.";
    }
    void theSystemMessageFitsTheChat()
    {
        QFETCH(bool, standalone);
        QFETCH(ChatModel, model);
        QFETCH(Effort, effort);
        QFETCH(QString, beginning);
        QFETCH(QString, ending);
        const PromptSet prompts = PromptSet::builtIn();
        // The values go by position: lines, prompts, model, effort, standalone. Reordering the
        // members of SideChatRequest would break this line.
        const QJsonObject body = bodyOf({{{.user = true, .text = "Hello"}}, prompts, model, effort, standalone});
        const QString system = body["messages"][0]["content"].toString();
        QVERIFY(system.startsWith(beginning));
        // Everything after the first line break has to match exactly, with the ending joined
        // straight to the instructions. Of the first line only the beginning is compared.
        QCOMPARE(system.section('\n', 1), prompts.instructions({.deepSeek = model == ChatModel::privateAI}) + ending);
    }

    void readsTheReply_data()
    {
        QTest::addColumn<ChatModel>("model");
        QTest::addColumn<QByteArray>("choices");
        QTest::addColumn<QString>("text");
        // The text goes into the JSON as it stands, so a line break has to be written as an
        // escape, and a bare quote would end the string.
        const auto saying = [](const QByteArray &text) { return "[{\"message\": {\"content\": \"" + text + "\"}}]"; };
        const QString empty = "The model returned an empty reply. Try again.";
        const ChatModel privateAI = ChatModel::privateAI, uncensored = ChatModel::uncensored;
        // The private model's text is passed on whole, with its tags and outer spaces. For the
        // uncensored model the thinking is cut out and the rest trimmed.
        QTest::newRow("private keeps all") << privateAI << saying(" <think>a</think> b ") << " <think>a</think> b ";
        QTest::newRow("reasoning") << uncensored << saying("<think>a\\nb</think>\\n\\nOwls") << "Owls";
        QTest::newRow("two blocks") << uncensored << saying("<think>a</think>O<think>b</think>wls") << "Owls";
        // Without a closing tag, all from the opening tag on counts as thinking. "Owls " remains
        // and is trimmed; in the next row nothing remains, which is an error.
        QTest::newRow("never closed") << uncensored << saying("Owls <think>and bats") << "Owls";
        QTest::newRow("only reasoning") << uncensored << saying("<think>a") << empty;
        QTest::newRow("no choice") << privateAI << QByteArray("[]") << empty;
        QTest::newRow("no message") << privateAI << QByteArray("[{}]") << empty;
        QTest::newRow("no string") << privateAI << QByteArray(R"([{"message": {"content": 1}}])") << empty;
        // The content is empty here too, but the finish reason "length" takes precedence over the
        // sentence for an empty reply.
        QTest::newRow("no room after thinking")
            << privateAI << QByteArray(R"([{"message": {"content": ""}, "finish_reason": "length"}])")
            << "The model ran out of room before this was finished.";
        // The brace that the test appends closes only the inner object, so the array and the outer
        // object stay open.
        QTest::newRow("cut off") << privateAI << QByteArray("[{") << "The model’s reply is not valid JSON.";
    }
    void readsTheReply()
    {
        QFETCH(ChatModel, model);
        QFETCH(QByteArray, choices);
        // Holds the text or the sentence of the Problem, so one column can expect either.
        QString read;
        try {
            read = SideChatRequest::reply(R"({"choices": )" + choices + '}', model).text;
        } catch (const Problem &problem) {
            read = problem.sentence();
        }
        QTEST(read, "text");
    }
};

QTEST_GUILESS_MAIN(SideChatRequestTest)
#include "SideChatRequestTest.moc"
