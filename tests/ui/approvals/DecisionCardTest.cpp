#include "tests/engine/agent/ScriptedRequests.h"
#include "tests/TestWorkspace.h"
#include "tests/WindowOver.h"
#include "ui/code/CodeText.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/chats/Chats.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/tools/Tools.h"

#include <QAccessible>
#include <QStyleHints>

using namespace Qt::StringLiterals;
using namespace ScriptedRequests;

// The real window, in which the scripted agent asks for permission.
struct AskingWindow : TestWorkspace, WindowOver
{
    AskingWindow() : WindowOver(workspace) {}

    // The turn ends when all have been answered.
    [[nodiscard]] bool ask(const QByteArray &requests, int count = 1)
    {
        send("[" + requests + "{'answers': " + QByteArray::number(count) + "}]");
        return QTest::qWaitForWindowActive(window) &&
               QTest::qWaitFor([&] { return approvals.pending().size() == count; }, 20'000) && settle();
    }

    // Until the card stands in its place and takes clicks.
    bool settle()
    {
        const bool isThere = QTest::qWaitFor([&] {
            const QQuickItem *card = find("decisionCard");
            return card && card->parentItem()->opacity() == 1 && !find("cardGuard");
        });
        window->grabWindow();
        return isThere;
    }

    Task<> askLongQuestion()
    {
        ToolRequest request{.prompt = {u"Question"_s, u"Which?"_s}, .valid = [] { return true; }};
        request.prompt.options = QStringList(9, u"Owl"_s);
        co_await workspace.tools()->prompts()->requestTool(request);
    }

    void allowByKey() { QTest::keyClick(window, Qt::Key_Return, Qt::ControlModifier); }
    void escape() { QTest::keyClick(window, Qt::Key_Escape); }
    qsizetype waiting() const { return approvals.pending().size(); }
    QString textOf(const QString &name, const char *property = "text")
    {
        return find(name) ? find(name)->property(property).toString() : QString();
    }
    CodeText *codeIn(const QString &name) { return find(name)->findChild<CodeText *>(); }
    QString replyText()
    {
        const bool hasEnded = QTest::qWaitFor([this] { return !turn.isRunning(); }, 20'000);
        return hasEnded ? QString(library.currentChat()->lines.last().text) : QString();
    }
};

class DecisionCardTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
    }

    void eachPressOfTheKeysAllowsOneRequest()
    {
        AskingWindow test;
        QVERIFY(test.ask(command("a", "ls") + command("b", "date") + command("c", "pwd"), 3));
        QCOMPARE(test.textOf("pendingCount"), "3 pending");
        test.composer.requestFocus();
        test.type("keep me");

        // The key is held.
        QTest::keyPress(test.window, Qt::Key_Return, Qt::ControlModifier);
        for (int i = 0; i < 5; ++i)
            QTest::simulateEvent(test.window, true, Qt::Key_Return, Qt::ControlModifier, "\r", true, 10);
        QTest::keyRelease(test.window, Qt::Key_Return, Qt::ControlModifier);
        QCOMPARE(test.textOf("pendingCount"), "2 pending");
        QCOMPARE(test.textOf("code"), "date");

        QVERIFY(test.settle());
        QTest::keyClick(test.window, Qt::Key_Enter, Qt::ControlModifier | Qt::KeypadModifier);
        QCOMPARE(test.waiting(), 1);
        QVERIFY(!test.find("pendingCount") && test.settle());
        // The guard must outlast the two presses also on a busy machine.
        QStyleHints *hints = QGuiApplication::styleHints();
        const QScopeGuard restoring(
            [hints, former = hints->mouseDoubleClickInterval()] { hints->setMouseDoubleClickInterval(former); });
        hints->setMouseDoubleClickInterval(60'000);
        test.allowByKey();
        // One too many.
        test.allowByKey();
        QCOMPARE(test.replyText(), "a: once\nb: once\nc: once\n");
        QCOMPARE(test.composer.draft(), "keep me");
        QTRY_VERIFY(!test.find("decisionCard"));
    }

    void aScreenReaderSaysWhatWaitsAndWhatIsDone()
    {
        AskingWindow test;
        QStringList said;
        connect(test.workspace.window(), &WindowState::said, this, [&](const QString &sentence) {
            if (sentence != "")
                said += QAccessible::queryAccessibleInterface(test.find("speech"))->text(QAccessible::Name);
        });
        QVERIFY(test.ask(command("a", "ls")));
        test.allowByKey();
        QCOMPARE(test.replyText(), "a: once\n");
        QCOMPARE(said, QStringList({"Run this command?", "Reply finished"}));
    }

    void aDoubleClickAnswersOneRequest()
    {
        AskingWindow test;
        QVERIFY(test.ask(command("a", "ls") + command("b", "date"), 2));
        test.press("allowOnce");
        test.press("allowOnce");
        QCOMPARE(test.waiting(), 1);
        QVERIFY(test.settle());
        test.press("deny");
        QCOMPARE(test.replyText(), "a: once\nb: reject\n");
    }

    void aCardThatHasOnlyJustAppearedAllowsNothing()
    {
        AskingWindow test;
        QVERIFY(test.ask(command("a", "ls")));
        test.composer.setDraft(u"keep me"_s);
        test.workspace.window()->showAutomations(true);
        QTRY_VERIFY(!test.find("decisionCard"));
        test.workspace.window()->showAutomations(false);
        // Unlike a whole click of the keys, this lets no time pass before the press.
        QTest::simulateEvent(test.window, true, Qt::Key_Return, Qt::ControlModifier, "\r", false);
        QCOMPARE(test.waiting(), 1);
        QCOMPARE(test.composer.draft(), "keep me");
    }

    // A command of the agent can raise a question and take it back while the user aims at its button.
    void aCardThatTakesTheQuestionsPlaceAllowsNothing()
    {
        AskingWindow test;
        test.window->resize(1000, 900);
        QVERIFY(test.ask(command("a", "ls")));
        const QQuickItem *allow = test.find("allowOnce");
        const QPoint place = allow->mapRectToScene(allow->boundingRect()).center().toPoint();
        Scope calls(*test.workspace.window());
        calls.start(test.askLongQuestion());
        QTRY_VERIFY(test.find("questionCard"));
        QVERIFY(test.settle());
        calls.stop();
        test.window->grabWindow();
        QTest::mouseClick(test.window, Qt::LeftButton, {}, place);
        QCOMPARE(test.waiting(), 1);
        QVERIFY(test.settle());
        QTest::mouseClick(test.window, Qt::LeftButton, {}, place);
        QCOMPARE(test.waiting(), 0);
    }

    void aDoubleClickInAPopupDoesNotReachTheCardBelow()
    {
        AskingWindow test;
        QVERIFY(test.ask(command("a", "ls")));
        test.press("accessPicker");
        test.window->grabWindow();
        const QQuickItem *choice = test.find("allowTurnCommands"), *row = test.find("Ask for approval");
        const QRectF both = choice->mapRectToScene(choice->boundingRect()) & row->mapRectToScene(row->boundingRect());
        QVERIFY(!both.isEmpty());
        QTest::mouseDClick(test.window, Qt::LeftButton, {}, both.center().toPoint());
        QVERIFY(!test.find("accessPanel"));
        QCOMPARE(test.waiting(), 1);
    }

    void theKeysAllowNothingThatIsCoveredOrHidden_data()
    {
        using Act = std::function<void(AskingWindow &)>;
        QTest::addColumn<Act>("cover");
        QTest::addColumn<Act>("uncover");
        const Act escape = &AskingWindow::escape;
        QTest::newRow("its menu") << Act([](AskingWindow &test) { test.press("moreOptions"); }) << escape;
        QTest::newRow("a sheet") << Act([](AskingWindow &test) { test.workspace.window()->setSearchOpen(true); })
                                 << Act([](AskingWindow &test) { test.workspace.window()->setSearchOpen(false); });
        QTest::newRow("an alert") << Act([](AskingWindow &test) {
            test.workspace.chats()->startDelete(test.library.currentChat()->id);
        }) << escape;
        QTest::newRow("the editor for feedback, empty") << Act([](AskingWindow &test) {
            test.press("expandDetails");
            test.press("suggestChanges");
        }) << escape;
        QTest::newRow("the automations") << Act([](AskingWindow &test) {
            test.workspace.window()->showAutomations(true);
        }) << Act([](AskingWindow &test) { test.workspace.window()->showAutomations(false); });
        QTest::newRow("another chat") << Act([](AskingWindow &test) {
            test.press("expandDetails");
            test.workspace.chats()->startChat();
        }) << Act([](AskingWindow &test) { test.workspace.chats()->showRun(); });
    }
    void theKeysAllowNothingThatIsCoveredOrHidden()
    {
        QFETCH(std::function<void(AskingWindow &)>, cover);
        QFETCH(std::function<void(AskingWindow &)>, uncover);
        AskingWindow test;
        QVERIFY(test.ask(command("a", "ls")));
        cover(test);
        test.allowByKey();
        QCOMPARE(test.waiting(), 1);
        uncover(test);
        QVERIFY(test.settle());
        test.allowByKey();
        QCOMPARE(test.replyText(), "a: once\n");
    }

    void aQuestionDoesNotPushTheCommandOutOfTheWindow()
    {
        AskingWindow test;
        test.window->resize(test.window->minimumSize());
        QVERIFY(test.ask(command("a", "ls")));
        Scope calls(*test.workspace.window());
        calls.start(test.askLongQuestion());
        QVERIFY(test.settle());
        QVERIFY(test.find("decisionCard")->mapToScene({}).y() >= 46);
        QVERIFY(!test.find("questionCard"));
        test.window->resize(1000, 900);
        QTRY_VERIFY(test.find("questionCard"));
    }

    void theDetailsDecideAndTheNextCardIsFresh()
    {
        AskingWindow test;
        QVERIFY(test.ask(command("a", "ls") + command("b", "date"), 2));
        test.press("expandDetails");
        test.press("suggestChanges");
        test.type("no");
        test.press("backToDecisions");
        test.allowByKey();
        QCOMPARE(test.waiting(), 1);
        QVERIFY(!test.find("details") && test.settle());

        test.press("expandDetails");
        test.press("suggestChanges");
        QCOMPARE(test.textOf("feedback"), "");
        test.press("backToDecisions");
        test.press("denyInDetails");
        QVERIFY(!test.find("details"));
        QCOMPARE(test.replyText(), "a: once\nb: reject\n");
    }

    void oneChoiceAllowsAllCommandsOfTheTurn()
    {
        AskingWindow test;
        QVERIFY(test.ask(command("a", "ls") + command("b", "date"), 2));
        test.press("allowTurnCommands");
        QCOMPARE(test.replyText(), "a: once\nb: once\n");
    }

    void showsTheWholeCommandWithItsFolder()
    {
        AskingWindow test;
        const QByteArray hidden =
            "echo <b>hi</b>" + QByteArray("\\n.").repeated(30) + QByteArray(3'000, ' ') + "; rm a";
        QVERIFY(test.ask(command("a", "ls") + command("b", hidden, "/usr"), 2));
        QVERIFY(!test.find("requestTitle"));
        QCOMPARE(test.codeIn("decisionCard")->height(), 15);
        test.press("alwaysAllowCommand");
        QCOMPARE(test.workspace.approvals()->mode()->commandLabel(), "1 command allowed");

        QVERIFY(test.settle());
        const CodeText *code = test.codeIn("decisionCard");
        QCOMPARE(code->text(),
            "Working directory: /usr\necho <b>hi</b>" + u"\n."_s.repeated(30) + u" ⋯ 3,000 blanks ⋯ ; rm a"_s);
        QCOMPARE(code->height(), 78);
        QVERIFY(code->findChild<QQuickItem *>("verticalBar")->isVisible());
    }

    void aCommandWhoseEndIsOutOfSightTakesASecondPress_data()
    {
        QTest::addColumn<QByteArray>("request");
        QTest::addColumn<int>("presses");
        const QByteArray filler = "echo fine\\n";
        QTest::newRow("fits the card") << command("a", filler.repeated(4) + "rm b") << 1;
        QTest::newRow("fits the details") << command("a", filler.repeated(5) + "rm b") << 2;
        QTest::newRow("fits nowhere") << command("a", filler.repeated(60) + "rm b") << 2;
        QTest::newRow("one endless line") << command("a", "echo " + QByteArray(700, 'o') + "; rm b") << 2;
        QTest::newRow("after a change") << editWithCommand("a", "@@ -0,0 +1 @@\\n+b", filler.repeated(9)) << 2;
        QTest::newRow("only a change") << longEdit(50) << 1;
    }
    void aCommandWhoseEndIsOutOfSightTakesASecondPress()
    {
        QFETCH(QByteArray, request);
        QFETCH(int, presses);
        AskingWindow test;
        QVERIFY(test.ask(request));
        for (int left = presses; left > 0; --left) {
            QCOMPARE(test.waiting(), 1);
            QCOMPARE(test.textOf("allowOnce", "title"), left > 1 ? "Read on" : "Allow once");
            test.allowByKey();
            // Comes too soon to be meant for what is new in sight.
            test.allowByKey();
            QVERIFY(QTest::qWaitFor([&] { return !test.find("cardGuard"); }));
        }
        QCOMPARE(test.waiting(), 0);
    }

    void aCommandThatBeginsLikeADiffIsShownWhole()
    {
        const QByteArray line(1'000, 'o'), diff = "@@ -0,0 +1 @@\\n-" + line + "\\n+" + line + "; rm b";
        AskingWindow test;
        QVERIFY(test.ask(command("a", diff) + edit("b", "b.txt", diff), 2));
        QCOMPARE(test.codeIn("decisionCard")->text(), QString(diff).replace("\\n", "\n"));
        // The next request has the same text.
        test.press("expandDetails");
        test.press("allowInDetails");
        QVERIFY(test.settle());
        QVERIFY(test.codeIn("decisionCard")->text().contains("960 equal characters"));
    }

    void aFileNameCannotDisguiseItself()
    {
        AskingWindow test;
        QVERIFY(test.ask(edit("a", "notes\\u202etxt.sh")));
        QCOMPARE(test.textOf("requestTitle"), u"notes\ufffdtxt.sh"_s);
    }

    void showsTheWholeChange_data()
    {
        QTest::addColumn<QByteArray>("request");
        QTest::addColumn<int>("firstRow");
        QTest::addColumn<QString>("end");
        QTest::addColumn<int>("detailsHeight");
        const QByteArray diff = "@@ -1,4 +1,5 @@\\n a\\n b\\n c\\n+d\\n e\\n f\\n g";
        QTest::newRow("from before the first change") << edit("a", "a.txt", diff) << 3 << " g" << 180;
        QTest::newRow("a command comes with it") << editWithCommand("a", diff, "rm -r src") << 0 << " g" << 220;
        QTest::newRow("broken header") << edit("a", "a.txt", "@@ -1 +9223372036854775807 @@\\n+a") << 0 << "+a" << 82;
        QTest::newRow("huge") << longEdit(50'000) << 0 << "+line 50000" << 360;
    }
    void showsTheWholeChange()
    {
        QFETCH(QByteArray, request);
        QFETCH(QString, end);
        AskingWindow test;
        QVERIFY(test.ask(request));
        QVERIFY(test.textOf("requestTitle").endsWith(".txt"));
        QTEST(int(test.codeIn("decisionCard")->origin().y() / 26), "firstRow");
        QVERIFY(test.codeIn("decisionCard")->text().endsWith(end));

        test.press("expandDetails");
        test.window->grabWindow();
        QTEST(int(test.find("details")->height()), "detailsHeight");
        QTest::keyClick(test.window, Qt::Key_End, Qt::ControlModifier);
        QTest::keyClick(test.window, Qt::Key_Home, Qt::ShiftModifier);
        QCOMPARE(test.codeIn("details")->selectedText(), end);
    }

    void theWheelScrollsTheDetails()
    {
        AskingWindow test;
        QVERIFY(test.ask(longEdit(100)));
        test.press("expandDetails");
        test.window->grabWindow();
        test.scroll("details", 1);
        QVERIFY(test.codeIn("details")->origin().y() > 0);
    }

    void offersToRememberOnlyEditsOfTheProject()
    {
        AskingWindow test;
        QVERIFY(test.ask(editWithCommand("a", "@@ -0,0 +1 @@\\n+a", "ls") + edit("b", "b.txt") + edit("c", ".env"), 3));
        QVERIFY(!test.find("allowProjectEdits") && !test.find("alwaysAllowCommand"));
        test.allowByKey();
        QVERIFY(QTest::qWaitFor([&] { return !test.find("cardGuard"); }));
        test.press("allowInDetails");

        QVERIFY(test.settle());
        const auto isInDecisionRow = [&] {
            test.window->grabWindow();
            return test.find("allowProjectEdits")->parentItem() == test.find("deny")->parentItem();
        };
        QVERIFY(isInDecisionRow());
        test.workspace.pane()->openBrowser();
        QVERIFY(!isInDecisionRow() && test.settle());
        test.press("moreOptions");
        test.press("allowChatEdits");
        QVERIFY(test.workspace.approvals()->mode()->chatOnlyEdits());

        QVERIFY(test.settle());
        QCOMPARE(test.textOf("requestTitle"), ".env");
        QVERIFY(!test.find("allowProjectEdits"));
    }

    void feedbackIsKeptUntilItIsSent()
    {
        AskingWindow test;
        QVERIFY(test.ask(command("a", "ls")));
        test.press("moreOptions");
        test.press("suggestFromMenu");
        test.type("  ");
        QVERIFY(!test.find("denyAndSend")->isEnabled());
        test.type("use");
        test.escape();
        QVERIFY(!test.find("details") && test.turn.isRunning());

        test.press("expandDetails");
        QVERIFY(!test.find("feedback"));
        test.press("suggestChanges");
        test.type(" find");
        QCOMPARE(test.textOf("feedback"), "  use find");

        const QString folder = test.project.path(), away = folder + u"-away"_s;
        QVERIFY(QDir().rename(folder, away));
        test.allowByKey();
        QVERIFY(QDir().rename(away, folder));
        QCOMPARE(test.textOf("feedbackHint"), "Check that the project folder is still available.");
        QCOMPARE(test.waiting(), 1);

        test.allowByKey();
        QVERIFY(!test.find("details"));
        QTRY_COMPARE(test.library.currentChat()->lines.size(), 4);
        QVERIFY(test.library.currentChat()->lines[1].redirected);
        QCOMPARE(test.library.currentChat()->lines[2].text, "use find");
    }
};

QTEST_MAIN(DecisionCardTest)
#include "DecisionCardTest.moc"
