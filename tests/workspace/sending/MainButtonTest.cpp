#include "tests/TestWorkspace.h"
#include "workspace/chats/Chats.h"

// A turn without an agent, in a new chat on the screen.
static void beginTurn(TestWorkspace &test)
{
    test.workspace.chats()->beginChat();
    const QUuid chat = test.library.content().current;
    test.library.changeChat(chat)->lines = {{.user = true, .text = QString("Hello")}, {}};
    test.turn.begin(chat, "Thinking");
}

static void bringAbout(TestWorkspace &test, const QString &event)
{
    Core &core = test.workspace.core();
    const QHash<QString, std::function<void()>> events{
        {"blanks", [&] { test.composer.setDraft(" \n "); }},
        {"text", [&] { test.composer.setDraft("Hello"); }},
        {"turn", [&] { beginTurn(test); }},
        {"scheduled", [&] { test.turn.setScheduledRun(true); }},
        {"leave", [&] { test.workspace.chats()->select(); }},
        {"import", [&] { test.composer.sendAfterImport([] {}); }},
        {"sign-in", [&] { core.account.setAuthenticating(true); }},
        {"dialog", [&] { core.project.setPicking(true); }},
        {"pause", [&] { core.pause.recordResponse(503, "60"); }},
        {"uncensored", [&] { test.composer.selectCodeModel(ChatModel::uncensored, true); }},
    };
    events[event]();
}

class MainButtonTest : public QObject
{
    Q_OBJECT

private slots:
    void followsWhatHappens_data()
    {
        using enum ComposerAction;
        QTest::addColumn<ComposerAction>("action");
        QTest::newRow("blanks") << disabledSend;
        QTest::newRow("text") << send;
        QTest::newRow("text sign-in") << disabledSend;
        QTest::newRow("text dialog") << disabledSend;
        QTest::newRow("text pause") << send;
        QTest::newRow("text import") << cancelPending;
        QTest::newRow("turn blanks") << stop;
        QTest::newRow("turn text") << send;
        QTest::newRow("turn text scheduled") << stop;
        QTest::newRow("turn text pause") << disabledSend;
        QTest::newRow("uncensored turn text pause") << send;
        QTest::newRow("turn import") << cancelPending;
        QTest::newRow("turn leave") << showRun;
        QTest::newRow("turn leave text import") << showRun;
    }
    void followsWhatHappens()
    {
        QFETCH(ComposerAction, action);
        TestWorkspace test;
        Sending &sending = *test.workspace.sending();
        ComposerAction shown = sending.composerAction();
        connect(&sending, &Sending::composerActionChanged, [&] { shown = sending.composerAction(); });
        for (const QString &event : QString(QTest::currentDataTag()).split(' ')) {
            bringAbout(test, event);
            QCoreApplication::processEvents();
        }
        QCOMPARE(shown, action);
    }

    void doesWhatItShows()
    {
        TestWorkspace test;
        Sending &sending = *test.workspace.sending();
        beginTurn(test);
        const QUuid chat = test.turn.workingID();
        test.workspace.chats()->select();
        sending.runComposerAction();
        QCOMPARE(test.library.content().current, chat);

        test.composer.sendAfterImport([] {});
        sending.runComposerAction();
        QVERIFY(!test.composer.sendsAfterImport());
        QVERIFY(test.turn.isRunning());

        sending.runComposerAction();
        QVERIFY(!test.turn.isRunning());
    }
};

QTEST_GUILESS_MAIN(MainButtonTest)
#include "MainButtonTest.moc"
