#include "workspace/dictation/Dictation.h"
#include "tests/TestFolder.h"
#include "tests/TestWindow.h"
#include "workspace/chats/Chats.h"
#include "workspace/sidechat/SideChats.h"

using Action = std::function<void(TestWindow &)>;

class DictationTest : public QObject
{
    Q_OBJECT

private:
    TestFolder m_project;
    std::unique_ptr<TestWindow> test;

    FakeSpeech &speech() { return test->services.speech; }
    QString shownText() { return test->find("message")->property("text").toString(); }
    QString buttonTitle() { return test->find("dictateButton")->property("title").toString(); }

    void dictate(const QString &words)
    {
        test->press("dictateButton");
        speech().say({words});
        QTRY_VERIFY2(shownText().endsWith(words), qPrintable(shownText()));
    }

    static QUuid addChat(TestWindow &test)
    {
        const ThreadInfo chat{.folder = test.workspace.project()->folder()};
        test.workspace.library()->change().threads.append(chat);
        return chat.id;
    }

private slots:
    void init()
    {
        test = std::make_unique<TestWindow>();
        test->workspace.project()->setFolder(QUrl::fromLocalFile(m_project.path()));
        test->workspace.chats()->select(addChat(*test));
        QVERIFY(QTest::qWaitForWindowActive(test->window));
        QTRY_VERIFY(test->find("message")->hasActiveFocus());
    }
    void cleanup() { test.reset(); }

    void writesBehindTheDraft_data()
    {
        QTest::addColumn<QByteArray>("typed");
        QTest::addColumn<QString>("start");
        QTest::newRow("empty") << QByteArray() << "";
        QTest::newRow("words") << QByteArray("Rename the file") << "Rename the file ";
        QTest::newRow("ends in a space") << QByteArray("Rename ") << "Rename  ";
    }
    void writesBehindTheDraft()
    {
        QFETCH(QByteArray, typed);
        QFETCH(QString, start);
        test->type(typed);
        QCOMPARE(buttonTitle(), "Dictate on this computer");
        dictate("in the pause");
        QCOMPARE(shownText(), start + "in the pause");
        QCOMPARE(buttonTitle(), "Stop dictation");

        speech().say({.words = "in the parser", .isFinal = true});
        QTRY_COMPARE(buttonTitle(), "Dictate on this computer");
        test->type(".");
        QCOMPARE(shownText(), start + "in the parser.");
    }

    void endsAndKeepsTheText_data()
    {
        QTest::addColumn<Action>("action");
        QTest::addColumn<QString>("left");
        const auto row = [](const char *name, const Action &action, const QString &left = "go") {
            QTest::newRow(name) << action << left;
        };
        row("a second press", [](TestWindow &test) { test.press("dictateButton"); });
        row("a typed letter", [](TestWindow &test) { test.type("x"); }, "gox");
        row("a turn begins", [](TestWindow &test) { test.workspace.turn()->begin(addChat(test), "Working"); });
        row("the message waits for an attachment",
            [](TestWindow &test) { test.workspace.composer()->sendAfterImport([] {}); });
        row("another chat with the same draft", [](TestWindow &test) {
            const QUuid other = addChat(test);
            test.workspace.library()->changeChat(other)->pendingDraft = "go";
            test.workspace.chats()->select(other);
        });
        row("another project", [](TestWindow &test) { test.workspace.project()->setFolder({}); });
        row("the composer is covered", [](TestWindow &test) { test.workspace.window()->showAutomations(true); });
        row("the window is closed", [](TestWindow &test) { test.window->close(); });
        row("another program comes to the front",
            [](TestWindow &) { emit qGuiApp->applicationStateChanged(Qt::ApplicationInactive); });
    }
    void endsAndKeepsTheText()
    {
        QFETCH(Action, action);
        dictate("go");
        action(*test);
        QVERIFY(!speech().isListening());
        QVERIFY(!test->workspace.dictation()->target());
        QTEST(test->workspace.composer()->draft(), "left");
        QCOMPARE(test->workspace.window()->error(), "");
    }

    void goesOnDuringATurnUntilThatEnds()
    {
        Turn &turn = *test->workspace.turn();
        turn.begin(test->workspace.library()->content().current, "Working");
        dictate("and then");
        turn.setStatus("Writing response");
        addChat(*test);
        speech().say({"and then stop"});
        QTRY_COMPARE(shownText(), "and then stop");
        turn.finish();
        QVERIFY(!speech().isListening());
    }

    void dropsWordsThatWereOnTheirWay()
    {
        test->press("dictateButton");
        speech().say({.words = "late", .failure = "Dictation stopped unexpectedly."});
        test->workspace.dictation()->stop();
        dictate("new");
        QCOMPARE(shownText(), "new");
        QCOMPARE(test->workspace.window()->error(), "");
    }

    void showsAFailureAndKeepsItsWords()
    {
        dictate("go");
        speech().say({.words = "go on", .failure = "Dictation stopped unexpectedly."});
        QTRY_COMPARE(test->workspace.window()->error(), "Dictation stopped unexpectedly.");
        QCOMPARE(shownText(), "go on");
        QCOMPARE(buttonTitle(), "Dictate on this computer");

        dictate("again");
        QCOMPARE(test->workspace.window()->error(), "");
        test->press("dictateButton");
        test->workspace.window()->setError("The disk is full.");
        dictate("more");
        QCOMPARE(test->workspace.window()->error(), "The disk is full.");
    }

    void servesTheGeneralChat()
    {
        SideChatSession &chat = *test->workspace.sideChats()->chatSession();
        test->workspace.window()->setMode(WindowState::Mode::chat);
        dictate("hello");
        QCOMPARE(chat.draft(), "hello");
        QCOMPARE(test->workspace.composer()->draft(), "");
        chat.send();
        QVERIFY(!speech().isListening());

        dictate("and");
        chat.stop();
        QVERIFY(!speech().isListening());

        test->press("dictateButton");
        chat.open({});
        QVERIFY(!speech().isListening());

        test->press("dictateButton");
        speech().say({.words = "", .failure = "No microphone available."});
        QTRY_COMPARE(chat.failure(), "No microphone available.");
        QCOMPARE(test->workspace.window()->error(), "");

        dictate("bye");
        test->workspace.window()->setMode(WindowState::Mode::code);
        QVERIFY(!speech().isListening());
    }
};

QTEST_MAIN(DictationTest)
#include "DictationTest.moc"
