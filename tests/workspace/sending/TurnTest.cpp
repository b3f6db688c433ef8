#include "engine/relay/Relay.h"
#include "platform/Resources.h"
#include "tests/resultOf.h"
#include "tests/SilentMount.h"
#include "tests/TestWorkspace.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/chats/Chats.h"
#include "workspace/tools/ToolPrompts.h"

#include <QPointer>

static QString asksFor(const HttpRequest &request)
{
    return request.url.path();
}

static const QByteArray goesOn = "[{'wait': 60000}]";

class TurnTest : public QObject
{
    Q_OBJECT

public:
    static void initMain() { SilentMount::enterOwnNamespace(); }

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
    }

    void keepsTheAgentWhileNothingElseChanges()
    {
        TestWorkspace test;
        test.send("Hello");
        const Line *reply = test.answer();
        QVERIFY(reply);
        QCOMPARE(reply->text, "Hello\n");
        QCOMPARE(reply->failure, "");
        QCOMPARE(test.library.currentChat()->title(), "Hello");
        QCOMPARE(test.composer.draft(), "");
        // Before the turn whether the account may go on, and afterwards how much is left of its allowance.
        QTRY_COMPARE(std::ranges::count(test.services.http.requests, "/account", asksFor), 2);

        const Agent *agent = test.turn.agent();
        test.send("Again");
        QCOMPARE(test.answer()->text, "Again\n");
        QCOMPARE(test.turn.agent(), agent);
        test.composer.changeEffort(Effort::high);
        test.send("Go on");
        QCOMPARE(test.answer()->text, "Go on\n");
        QCOMPARE(test.turn.activeRelay()->chat().effort, Effort::high);

        test.turn.endAgent();
        test.send("More");
        QCOMPARE(test.answer()->text,
            "Previous conversation (context only):\nUser: Hello\nAssistant: Hello\n\nUser: Again\nAssistant: Again\n\n"
            "User: Go on\nAssistant: Go on\n\n"
            "Current request:\nMore\n");
    }

    // The kept agent would go on writing where nobody finds it.
    void startsAnotherAgentWhenTheDiskWasTakenAwayAndPutBack()
    {
        TestWorkspace test;
        QVERIFY(QDir(test.project.path()).mkdir(".git"));
        test.send("Hello");
        QVERIFY(test.answer());
        const QPointer agent = test.turn.agent();

        // The same folder, but of another device.
        const QTemporaryDir empty;
        const QByteArray folder = QFile::encodeName(test.project.path());
        const QByteArray layers = "lowerdir=" + folder + ':' + QFile::encodeName(empty.path());
        if (mount("disk", folder, "overlay", 0, layers.constData()) != 0)
            QSKIP("Needs the right to mount.");
        const auto unmount = qScopeGuard([&] { umount2(folder, MNT_DETACH); });
        test.send("Again");
        const Line *reply = test.answer();
        QVERIFY(reply);
        QCOMPARE(reply->failure, "");
        QVERIFY(!agent);
    }

    void startsTheAgentWhileTheUserTypes()
    {
        TestWorkspace test;
        QVERIFY(resultOf(test.library.load()));
        // It doesn't wait for a pause.
        QVERIFY(QTest::qWaitFor([&test] {
            test.composer.message()->edit(test.composer.draft() + 'H');
            return bool(test.turn.agent());
        }));
        QVERIFY(!test.turn.isRunning());
        // There is no account yet, and the backend hears nothing before the message is sent.
        QVERIFY(test.services.http.requests.isEmpty());
        const QPointer<Agent> agent = test.turn.agent();
        test.composer.message()->edit("Hello");
        test.workspace.sending()->send();
        QCOMPARE(test.answer()->text, "Hello\n");
        QCOMPARE(test.turn.agent(), agent);
        QCOMPARE(test.turn.activeRelay()->chat().id, test.library.currentChat()->id);

        // Another one doesn't know what was said.
        test.turn.endAgent();
        test.composer.message()->edit("More");
        QTRY_VERIFY(test.turn.agent());
        test.workspace.sending()->send();
        QVERIFY(QString(test.answer()->text).startsWith("Previous conversation"));

        test.workspace.chats()->select();
        test.composer.message()->edit("Never sent");
        QTRY_VERIFY(test.turn.agent());
        test.workspace.chats()->goBack();
        QVERIFY(!test.turn.agent());
    }

    void startsNoAgentBeforeItMay_data()
    {
        QTest::addColumn<std::function<void(TestWorkspace &)>>("prepare");
        const auto row = [](const char *name, const std::function<void(TestWorkspace &)> &prepare) {
            QTest::newRow(name) << prepare;
        };
        row("full access", [](TestWorkspace &test) { test.approvals.setAccess(Access::full); });
        row("no project", [](TestWorkspace &test) { test.workspace.chats()->startChat(); });
        row("the folder is gone", [](TestWorkspace &test) { QDir(test.project.path()).removeRecursively(); });
        row("a shared window", [](TestWorkspace &test) { test.workspace.core().computer.shareWindow(); });
        row("another turn", [](TestWorkspace &test) {
            test.workspace.chats()->beginChat();
            test.turn.begin(test.library.content().current, "Checking project");
        });
    }
    void startsNoAgentBeforeItMay()
    {
        QFETCH(std::function<void(TestWorkspace &)>, prepare);
        TestWorkspace test;
        QVERIFY(resultOf(test.library.load()));
        prepare(test);
        test.composer.message()->edit("Hello");
        QTest::qWait(300);
        QVERIFY(!test.turn.agent());
    }

    void startsAnotherAgentWhenTheFirstFailedBeforeTheMessage()
    {
        TestWorkspace test;
        QVERIFY(resultOf(test.library.load()));
        const QString program = Resources::file("agent/node_modules/opencode-linux-x64/bin/opencode");
        const auto permissions = QFile::permissions(program);
        QFile::setPermissions(program, QFile::ReadOwner);
        test.composer.message()->edit("Hello");
        QTRY_VERIFY(test.turn.agent() && !test.turn.agent()->isOpen());
        QCOMPARE(test.workspace.window()->error(), "");
        QFile::setPermissions(program, permissions);
        test.workspace.sending()->send();
        QCOMPARE(test.answer()->text, "Hello\n");
    }

    void staysEndedWhenTheKeptAgentSpeaks()
    {
        TestWorkspace test;
        test.send("Hello");
        QVERIFY(test.answer());
        emit test.turn.agent()->text("Late");
        emit test.turn.agent()->activity("Late");
        emit test.turn.agent()->tool("a", "read", {});
        emit test.turn.agent()->toolFinished("a");
        QVERIFY(!test.turn.isRunning());
    }

    void asksNothingBeforeTheAccountIsChecked()
    {
        TestWorkspace test;
        test.services.http.answers["/account"] = {.status = 403, .headers = {}, .body = "{}"};
        test.services.http.time = std::chrono::seconds(2);
        test.send("Hello");
        // The agent gets ready while the backend thinks.
        QTRY_VERIFY(test.turn.agent());
        const Line *request = test.answer();
        QVERIFY(request && request->user);
        QVERIFY(!request->failure.isEmpty());
        QCOMPARE(test.composer.draft(), "Hello");
        QVERIFY(!test.turn.agent());
    }

    void beginsWithTheModeThatWasChosenLast()
    {
        TestWorkspace test;
        test.services.http.time = std::chrono::seconds(1);
        test.send("Hello");
        QTRY_VERIFY(test.turn.agent());
        QCOMPARE(test.turn.agent()->access(), Access::ask);
        test.workspace.approvals()->mode()->change(Access::automatic);
        QCOMPARE(test.answer()->text, "Hello\n");
        QCOMPARE(test.turn.agent()->access(), Access::automatic);
    }

    void endsWhenTheSecondAgentFailsAtOnce()
    {
        TestWorkspace test;
        test.services.http.time = std::chrono::seconds(1);
        test.send("Hello");
        QTRY_VERIFY(test.turn.agent());
        test.workspace.approvals()->mode()->change(Access::automatic);
        QFile::setPermissions(Resources::file("agent/node_modules/opencode-linux-x64/bin/opencode"), QFile::ReadOwner);
        QTRY_VERIFY(!test.turn.isRunning());
        QVERIFY(!test.library.currentChat()->lines.last().failure.isEmpty());
    }

    void interruptsWithAMessage()
    {
        TestWorkspace test;
        test.send(goesOn);
        QTRY_VERIFY(test.turn.agent());
        QVERIFY(test.workspace.sending()->canSteer());
        emit test.turn.agent()->text("Half an answer");
        emit test.turn.agent()->tool("a", "read", {});
        emit test.turn.agent()->toolFinished("a");
        emit test.turn.agent()->tool("b", "morvik_web_search", {});
        emit test.turn.agent()->tool("c", "morvik_web_search", {});
        emit test.turn.agent()->toolFailed("c", ToolRequest().refusal);
        emit test.turn.agent()->tool("d", "morvik_web_search", {});
        emit test.turn.agent()->toolFailed("d", ToolRequest().expiry);
        const QPointer<Agent> former = test.turn.agent();
        test.send("Stop that");
        const Line *reply = test.answer();
        QVERIFY(reply);
        QVERIFY(QString(reply->text).contains("The user interrupted the preceding turn."));
        QVERIFY(!former);
        const QList<Line> &lines = test.library.currentChat()->lines;
        QCOMPARE(lines.size(), 4);
        QCOMPARE(lines[1].text, "Half an answer");
        QCOMPARE(lines[1].steps[0].outcome, std::nullopt);
        QCOMPARE(lines[1].steps[1].outcome, Line::Step::Outcome::stopped);
        QCOMPARE(lines[1].steps[2].outcome, Line::Step::Outcome::denied);
        QCOMPARE(lines[1].steps[3].outcome, Line::Step::Outcome::stopped);
    }

    void canGoOnAfterACrash()
    {
        TestWorkspace test;
        test.send(goesOn);
        QTRY_VERIFY(test.turn.agent());
        emit test.turn.agent()->tool("a", "bash", {});
        QVERIFY(test.library.save());

        LibraryState nextStart(test.services.keys);
        QVERIFY(resultOf(nextStart.load()));
        const Line &reply = nextStart.currentChat()->lines.last();
        QCOMPARE(reply.steps[0].outcome, Line::Step::Outcome::stopped);
        QVERIFY(!reply.failure.isEmpty());
        QCOMPARE(test.turn.reply()->failure, "");
    }

    void buildsThePreviewOnlyInTheSandbox_data()
    {
        QTest::addColumn<Access>("access");
        QTest::addColumn<bool>("canStart");
        QTest::addColumn<bool>("isBuilt");
        QTest::newRow("automatic") << Access::automatic << true << true;
        QTest::newRow("full access in an automatic project") << Access::full << true << false;
        QTest::newRow("no build can start") << Access::automatic << false << false;
    }
    void buildsThePreviewOnlyInTheSandbox()
    {
        QFETCH(Access, access);
        QFETCH(bool, canStart);
        TestWorkspace test;
        QVERIFY(resultOf(test.library.load()));
        test.workspace.approvals()->mode()->change(Access::automatic);
        test.workspace.approvals()->mode()->change(access);
        test.send("Hello");
        QVERIFY(test.answer());
        if (!canStart)
            QFile::setPermissions(Resources::helper("sandbox/brindlark-sandbox"), QFile::ReadOwner);
        test.send("Again");
        QVERIFY(test.turn.isRunning());
        test.project.write("src/main.tsx", "import 'react-dom/client';");
        emit test.turn.agent()->saved({"src/main.tsx"});
        const Line *reply = test.answer();
        QTEST(reply->actions.contains("Building React preview"), "isBuilt");
        QVERIFY(reply->steps.isEmpty() || reply->steps.last().title != "Building React preview");
    }

    void stopsAndRemovesAnEmptyReply()
    {
        TestWorkspace test;
        test.send(goesOn);
        QTRY_VERIFY(test.turn.isRunning());
        test.turn.stop();
        QVERIFY(!test.turn.isRunning());
        QCOMPARE(test.library.currentChat()->lines.size(), 1);
        // Nothing of it comes back later.
        QTest::qWait(300);
        QVERIFY(!test.turn.agent());
    }

    void givesAnUnansweredRequestBack()
    {
        TestWorkspace test;
        test.send("[{'exit': 1}]");
        const Line *request = test.answer();
        QVERIFY(request && request->user);
        QVERIFY(!request->failure.isEmpty());
        QCOMPARE(test.composer.draft(), request->text);

        // Sent again it is the same request, not a second one.
        test.workspace.sending()->send();
        QVERIFY(test.answer());
        QCOMPARE(test.library.currentChat()->lines.size(), 1);

        test.composer.setDraft({});
        test.send("[{'wait': 200}, {'exit': 1}]");
        QTRY_VERIFY(test.turn.isRunning());
        test.composer.setDraft("Something new");
        QVERIFY(test.answer());
        QCOMPARE(test.composer.draft(), "Something new");
    }

    void resumesAnInterruptedReply()
    {
        TestWorkspace test;
        test.send("[{'update': {'sessionUpdate': 'agent_message_chunk', 'content': {'type': 'text', 'text': 'Half'}}}, "
                  "{'wait': 100}, {'exit': 1}]");
        const Line *reply = test.answer();
        QVERIFY(reply && !reply->failure.isEmpty());
        const QUuid id = reply->id;
        test.workspace.sending()->resumeInterrupted(QUuid::createUuid());
        QVERIFY(!test.turn.isRunning());

        test.workspace.sending()->resumeInterrupted(id);
        reply = test.answer();
        QVERIFY(reply);
        QCOMPARE(test.library.currentChat()->lines.size(), 2);
        QCOMPARE(reply->id, id);
        QCOMPARE(reply->failure, "");
        QVERIFY(QString(reply->text).startsWith("Half\n\nPrevious conversation (context only):\nUser: "));
        QVERIFY(QString(reply->text)
                .endsWith("\nContinue the interrupted task. Check the current files first and finish only the "
                          "remaining work.\n"));
    }

    void keepsHalfAnAnswerAndCanGoOn()
    {
        TestWorkspace test;
        test.send("[{'question': {}}, "
                  "{'update': {'sessionUpdate': 'agent_message_chunk', 'content': {'type': 'text', 'text': 'Half'}}}]");
        test.services.models.answer({200, {}, R"(data: {"choices":[{"finish_reason":"length"}]})"});
        const Line *reply = test.answer();
        QVERIFY(reply && !reply->user);
        QCOMPARE(reply->text, "Half");
        QCOMPARE(reply->failure, "The model ran out of room before this was finished.");
        test.workspace.sending()->resumeInterrupted(reply->id);
        reply = test.answer();
        QVERIFY(reply && QString(reply->text).startsWith("Half\n\n"));
        QCOMPARE(reply->failure, "");
    }

    void asksForAProjectAndKeepsTheMessage()
    {
        TestWorkspace test;
        test.workspace.chats()->startChat();
        test.send("Hello");
        QTRY_VERIFY(test.workspace.window()->creatingProject());
        QVERIFY(!test.turn.isRunning());
        QCOMPARE(test.composer.draft(), "Hello");
    }

    void waitsForAttachments()
    {
        TestWorkspace test;
        test.composer.setAttachments({{.name = "half"}});
        test.composer.setPendingImports({test.composer.attachments().first().id});
        test.send("Hello");
        QVERIFY(!test.turn.isRunning());
        QVERIFY(test.composer.sendsAfterImport());
        test.composer.setDraft("Hello again");
        QVERIFY(!test.composer.sendsAfterImport());

        // Now it is one of another chat's draft.
        test.composer.setAttachments({});
        test.send("Hello");
        QTRY_VERIFY(test.turn.isRunning());
    }

    void goesOnBesideAnotherChat()
    {
        TestWorkspace test;

        test.send("[{'wait': 1000}, {'update': {'sessionUpdate': 'agent_message_chunk', 'content': {'type': 'text', "
                  "'text': 'Done'}}}]");
        QTRY_VERIFY(test.turn.isRunning());
        const QUuid chat = test.turn.workingID();
        test.workspace.chats()->select();
        QVERIFY(test.turn.inBackground());
        test.send("Meanwhile");
        QCOMPARE(test.workspace.window()->notice(), "Another chat is running");
        QTRY_VERIFY_WITH_TIMEOUT(!test.turn.isRunning(), 20'000);
        QVERIFY(test.workspace.window()->notice().startsWith("Completed · [{"));
        QCOMPARE(test.library.chat(chat)->lines.last().text, "Done");
        QCOMPARE(test.composer.draft(), "Meanwhile");
    }

    void waitsWhenTheModelIsBusy()
    {
        TestWorkspace test;
        test.send("Hello");
        QTRY_VERIFY(test.turn.activeRelay() && !test.turn.activeRelay()->chat().token.isEmpty());
        emit test.turn.activeRelay()->modelResponse(200, {});
        QVERIFY(test.answer());
        emit test.turn.activeRelay()->modelResponse(200, {}); // Too late: another chat may be on the screen.
        QCOMPARE(test.library.currentChat()->lines.last().modelRequests, 1);
        emit test.turn.activeRelay()->modelResponse(503, "120");
        test.send("Again");
        QCOMPARE(test.workspace.window()->notice(), "DeepSeek is busy. Try again shortly.");
        QVERIFY(!test.turn.isRunning());
        QCOMPARE(test.composer.draft(), "Again");
    }
};

QTEST_MAIN(TurnTest)
#include "TurnTest.moc"
