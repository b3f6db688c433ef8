#include "tests/TestWindow.h"
#include "workspace/tools/Tools.h"

#include <QTextOption>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// The real window, in which tool calls ask the user.
struct QuestionWindow final : TestWindow, ProblemListener
{
    /// What the calls got, with "refused" for a Problem.
    QStringList answers;
    Scope calls{*this};

    void ask(const ToolPrompt::Content &content, std::chrono::milliseconds time = 1min)
    {
        QVERIFY(QTest::qWaitFor([this] { return !workspace.library()->isLoading(); }));
        QVERIFY(QTest::qWaitForWindowActive(window));
        calls.start(call({.prompt = content, .until = BootClock::now() + time, .valid = [] { return true; }}));
        settle();
    }

    void settle()
    {
        QVERIFY(QTest::qWaitFor([this] { return find("questionCard") && !find("cardGuard"); }));
        window->grabWindow();
    }

    Task<> call(ToolRequest request)
    {
        const QString answer = co_await workspace.tools()->prompts()->requestTool(request);
        answers.append(answer);
    }

    void hear(const Problem &) override { answers.append(u"refused"_s); }
};

Q_DECLARE_METATYPE(ToolPrompt::Content)

static const ToolPrompt::Content question{
    .title = u"Question"_s, .detail = u"Which bird?"_s, .options = QStringList{u"Owl"_s, u" <b>Lark</b> "_s}};
static const ToolPrompt::Content consent{.title = u"Search the web?"_s, .detail = u"owls"_s};
static const ToolPrompt::Content review{.title = u"Commit?"_s,
    .detail = u"Add owls"_s,
    .options = QStringList{u"Ignored"_s},
    .review = ToolPrompt::Review{u"Commit"_s, QStringList(10, u"owl.txt"_s)}};

class QuestionCardTest : public QObject
{
    Q_OBJECT

private slots:
    void aLongDraftGivesWayToTheCardAndTheError()
    {
        QuestionWindow test;
        test.window->resize(test.window->minimumSize());
        ToolPrompt::Content longQuestion = question;
        longQuestion.detail = u"Which bird?\n"_s.repeated(20);
        test.ask(longQuestion);
        test.workspace.composer()->setDraft(u"Owls\n"_s.repeated(30));
        test.workspace.window()->setError(u"No owls."_s);
        QTRY_VERIFY(test.find("error"));
        test.settle();
        QTRY_COMPARE_GE(test.find("error")->mapToScene({}).y(), 46);

        const qreal squeezed = test.find("messageFrame")->height();
        test.press("skip");
        QTRY_COMPARE_GT(test.find("messageFrame")->height(), squeezed);
    }

    void givesTheAnswerOfItsButtons_data()
    {
        QTest::addColumn<ToolPrompt::Content>("content");
        QTest::addColumn<QStringList>("clicks");
        QTest::addColumn<QString>("answer");
        QTest::newRow("an option as it stands")
            << question << QStringList{"option 1", "option 2", "sendResponse"} << " <b>Lark</b> ";
        QTest::newRow("an option taken back")
            << question << QStringList{"option 1", "option 1", "sendResponse", "skip"} << "refused";
        QTest::newRow("dismissed") << question << QStringList{"option 1", "dismiss"} << "refused";
        QTest::newRow("consent") << consent << QStringList{"confirm"} << "approved";
        QTest::newRow("no consent") << consent << QStringList{"refuse"} << "refused";
        QTest::newRow("review") << review << QStringList{"confirm"} << "Commit";
    }
    void givesTheAnswerOfItsButtons()
    {
        QFETCH(ToolPrompt::Content, content);
        QFETCH(QStringList, clicks);
        QFETCH(QString, answer);
        QuestionWindow test;
        test.ask(content);
        for (const QString &name : clicks)
            test.press(name);
        QVERIFY(!test.find("questionCard"));
        QTRY_COMPARE(test.answers, QStringList{answer});
    }

    void anOptionAndFreeTextReplaceEachOther()
    {
        QuestionWindow test;
        test.ask(question);
        test.press("response");
        test.type("crow");
        test.press("option 1");
        QCOMPARE(test.find("response")->property("text"), "");
        test.type("  ");
        QTest::keyClick(test.window, Qt::Key_Return);
        QVERIFY(!test.find("sendResponse")->isEnabled());
        test.type("wren ");
        QTest::keyClick(test.window, Qt::Key_Return);
        QTRY_COMPARE(test.answers, QStringList{"wren"});

        test.type("next");
        QCOMPARE(test.workspace.composer()->draft(), "next");
    }

    void aDoubleClickDoesNotAllowTheNextRequestToo()
    {
        QuestionWindow test;
        test.ask(consent);
        test.ask(consent);
        test.press("confirm");
        QTRY_VERIFY(test.find("confirm"));
        test.press("confirm");
        test.settle();
        test.press("refuse");
        QTRY_COMPARE(test.answers, (QStringList{"approved", "refused"}));
    }

    void whatIsLongScrolls()
    {
        QuestionWindow test;
        ToolPrompt::Content longReview = review;
        longReview.detail = u"line\n"_s.repeated(50);
        test.ask(longReview);
        QCOMPARE(test.find("detailArea")->height(), 80);
        QVERIFY(!test.find("option 1") && !test.find("files"));
        test.press("disclose Review 10 files");
        QCOMPARE(test.find("files")->height(), 100);

        // The first press shows more of it, and a second that comes at once is not meant for that.
        QCOMPARE(test.find("confirm")->property("title"), "Read on");
        test.press("confirm");
        test.press("confirm");
        test.settle();
        QCOMPARE(test.find("detailArea")->height(), 240);
        QVERIFY(test.answers.isEmpty());
        test.press("confirm");
        QTRY_COMPARE(test.answers, QStringList{"Commit"});

        test.ask({.title = u"Question"_s, .detail = longReview.detail, .options = QStringList()});
        QCOMPARE(test.find("choices")->height(), 240);
    }

    void anEndlessAddressIsShownWithoutLookingForWords()
    {
        QuestionWindow test;
        test.ask({.title = u"Read this page?"_s, .detail = u"https://owls.example/"_s + QString(60'000, u'o')});
        const QObject *detail = test.find("detailArea")->findChild<QObject *>("detail");
        QCOMPARE(detail->property("wrapMode").toInt(), int(QTextOption::WrapAnywhere));
    }

    void goesWhenItsTimeIsOver()
    {
        QuestionWindow test;
        test.ask(question, 1s);
        QTRY_COMPARE(test.answers, QStringList{"refused"});
        QVERIFY(!test.find("questionCard"));
    }
};

QTEST_MAIN(QuestionCardTest)
#include "QuestionCardTest.moc"
