/*
 * Tests how modelQuestion() turns an agent's request into the one for the chosen model. It sets
 * the model and the amount of thinking and must hand on the other members unchanged, which the
 * first data table checks by comparing whole bodies. Further tests cover the tier, whether events
 * are wanted, and combinations of model and effort that are refused. The last feeds it broken
 * JSON, which must end in a Problem and never in a body.
 */
#include "engine/relay/ModelQuestion.h"

#include "base/Problem.h"

#include <QTest>

using namespace Qt::StringLiterals;

class ModelQuestionTest : public QObject
{
    Q_OBJECT

    static QByteArray withoutSpace(QByteArray json)
    {
        json.removeIf([](char letter) { return letter == ' ' || letter == '\r' || letter == '\n' || letter == '\t'; });
        return json;
    }

private slots:
    void changesOnlyModelAndThinking_data()
    {
        QTest::addColumn<QByteArray>("rest");
        QTest::addColumn<ChatModel>("model");
        QTest::addColumn<Effort>("effort");
        QTest::addColumn<QByteArray>("expected");

        const ChatModel own = ChatModel::privateAI, open = ChatModel::uncensored;
        // The expected bodies end with the model and the thinking, after the members that were
        // kept. The private model takes an effort as a word.
        const QByteArray asOwn = R"("model":"deepseek-v4-1-flash-1214","reasoning_effort":)";
        // The other model can only think or not: low gives false and high gives true.
        const QByteArray asOpen = R"("model":"morvik-uncensored","chat_template_kwargs":{"enable_thinking":)";
        const QByteArray others = R"("z":1,"a":[{"b":null}],)";
        QTest::newRow("none") << others << own << Effort::none << others + asOwn + R"("none"})";
        QTest::newRow("medium") << others << own << Effort::medium << others + asOwn + R"("high"})";
        QTest::newRow("xhigh") << others << own << Effort::xhigh << others + asOwn + R"("max"})";
        QTest::newRow("other model, low") << others << open << Effort::low << others + asOpen + "false}}";
        QTest::newRow("other model, high") << others << open << Effort::high << others + asOpen + "true}}";

        // What the agent itself asks for must not win over the chosen effort. The private model
        // loses only reasoning_effort and keeps chat_template_kwargs; the other model loses both.
        const QByteArray effort = R"("reasoning_effort":"max",)", thinking = R"("chat_template_kwargs":{"x":1},)";
        QTest::newRow("what the agent wants")
            << effort + thinking << own << Effort::low << thinking + asOwn + R"("low"})";
        QTest::newRow("other model, what the agent wants")
            << effort + thinking << open << Effort::low << asOpen + "false}}";
        QTest::newRow("name in disguise")
            << R"("reasoning\u005feffort":"max",)"_ba << own << Effort::low << asOwn + R"("low"})";

        // These must pass through letter by letter. Reading and writing them anew could change
        // them: a double cannot hold the long integer exactly, 1.10e-7 would lose its zero, and
        // half an emoji is no valid text.
        const QByteArray exact = "\"n\":[12345678901234567890,1.10e-7],\"t\":\"\\ud83d\\n\\\"\\\\\",";
        QTest::newRow("numbers, half an emoji, escapes") << exact << own << Effort::low << exact + asOwn + R"("low"})";
        QTest::newRow("spaces") << "\r\n\"a\" :\t[ 1,\n2 ] ,"_ba << own << Effort::low
                                << R"("a":[1,2],)" + asOwn + R"("low"})";
    }
    void changesOnlyModelAndThinking()
    {
        QFETCH(QByteArray, rest);
        QFETCH(ChatModel, model);
        QFETCH(Effort, effort);
        QFETCH(QByteArray, expected);
        // rest brings its own comma at the end. The request names the private model even where the
        // other is chosen, so the name in the body must come from the choice.
        const QByteArray request = '{' + rest + R"("model":"deepseek-v4-1-flash-1214"})";
        QCOMPARE(withoutSpace(modelQuestion(request, effort, model).body), '{' + expected);
    }

    void namesHighEffortsOfThePrivateModel()
    {
        const QByteArray request = R"({"model":"deepseek-v4-1-flash-1214"})";
        // Medium is sent to the service as the word high, but the tier goes by the effort that was
        // chosen and stays empty.
        QCOMPARE(modelQuestion(request, Effort::medium, ChatModel::privateAI).tier, "");
        QCOMPARE(modelQuestion(request, Effort::high, ChatModel::privateAI).tier, "high");
        QCOMPARE(modelQuestion(request, Effort::high, ChatModel::uncensored).tier, "");
    }

    void seesWhetherEventsAreWanted_data()
    {
        QTest::addColumn<QByteArray>("stream");
        QTest::addColumn<bool>("wantsEvents");
        QTest::newRow("true") << QByteArray(R"(,"stream":true)") << true;
        // The number 1 counts as true, but the text \"true\" two rows below does not.
        QTest::newRow("one") << QByteArray(R"(,"stream":1)") << true;
        QTest::newRow("false") << QByteArray(R"(,"stream":false)") << false;
        QTest::newRow("text") << QByteArray(R"(,"stream":"true")") << false;
        // Only a stream member of the request itself counts, not one inside another object.
        QTest::newRow("deeper") << QByteArray(R"(,"a":{"stream":true})") << false;
        QTest::newRow("nothing") << QByteArray() << false;
    }
    void seesWhetherEventsAreWanted()
    {
        QFETCH(QByteArray, stream);
        // The data begin with a comma because they follow the model; the row without data leaves a
        // request with no stream at all.
        const QByteArray question = R"({"model":"deepseek-v4-1-flash-1214")" + stream + '}';
        QTEST(modelQuestion(question, Effort::medium, ChatModel::privateAI).wantsEvents, "wantsEvents");
    }

    void refusesOtherModelsAndEfforts_data()
    {
        QTest::addColumn<QByteArray>("question");
        QTest::addColumn<ChatModel>("model");
        QTest::addColumn<Effort>("effort");
        const QByteArray own = R"({"model":"deepseek-v4-1-flash-1214"})", open = R"({"model":"morvik-uncensored"})";
        QTest::newRow("the other model's name") << open << ChatModel::privateAI << Effort::medium;
        // changesOnlyModelAndThinking() passes this same name with the other model and low effort,
        // so here it is the effort none that is refused.
        QTest::newRow("no thinking") << own << ChatModel::uncensored << Effort::none;
        QTest::newRow("too much thinking") << open << ChatModel::uncensored << Effort::xhigh;
        // The right name inside a list is not a name; it has to be a text.
        QTest::newRow("no name") << QByteArray(R"({"model":["deepseek-v4-1-flash-1214"]})") << ChatModel::privateAI
                                 << Effort::medium;
    }
    void refusesOtherModelsAndEfforts()
    {
        QFETCH(QByteArray, question);
        QFETCH(ChatModel, model);
        QFETCH(Effort, effort);
        QVERIFY_EXCEPTION_THROWN(modelQuestion(question, effort, model), Problem);
    }

    // What the worker gets is one line of ours with the body inside, so a body must not reach beyond its last brace.
    void refusesWhatIsNotJson_data()
    {
        QTest::addColumn<QByteArray>("member");
        // The first member closes the object early and opens another, so with the last brace added
        // all braces match. Counting them would not notice; the reader has to see that the object
        // ended before the text did.
        for (const char *member : {R"("a":1},"token":{)", R"("a":)", R"("a" 1)", R"("a":1,)", R"("a":[1,])",
                 R"("a":[1})", R"("a":01)", R"("a":+1)", R"("a":1.)", R"("a":tru)", R"("a":'b')", R"("a":"\x")",
                 R"("a":"\u12g4")", "\"a\":\"b\nc\"", "\"a\":\"\xff\"", "\"a\":\"", R"(a:1)", R"("a":NaN)"})
            QTest::newRow(member) << QByteArray(member);
        // A reader that calls itself for each bracket without a limit would run out of stack here,
        // which ends the process instead of throwing a Problem.
        QTest::newRow("very deep") << R"("a":)" + QByteArray(2'000'000, '[');
    }
    void refusesWhatIsNotJson()
    {
        QFETCH(QByteArray, member);
        // The brace added here completes the request, so some members are wrong only together with
        // it: after \"a\":1, it follows a comma, and after an open quote it becomes part of the
        // text.
        const QByteArray question = R"({"model":"deepseek-v4-1-flash-1214",)" + member + '}';
        QVERIFY_EXCEPTION_THROWN(modelQuestion(question, Effort::medium, ChatModel::privateAI), Problem);
    }
};

QTEST_GUILESS_MAIN(ModelQuestionTest)
#include "ModelQuestionTest.moc"
