#include "workspace/approvals/Approvals.h"
#include "engine/agent/AgentConfig.h"
#include "tests/engine/agent/ScriptedRequests.h"
#include "tests/TestWorkspace.h"
#include "workspace/chats/Chats.h"
#include "workspace/transcript/Transcript.h"

using namespace ScriptedRequests;

class ApprovalsTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
    }

    void waitsForTheUser()
    {
        TestWorkspace test;
        UserDecisions &decisions = *test.workspace.approvals()->decisions();
        test.send("[" + command("a", "ls") + "{'answers': 1}]");
        const QUuid request = test.request();
        QVERIFY(!request.isNull());
        QCOMPARE(test.workspace.transcript()->steps()->pendingStepIDs(), QStringList(test.turn.writer.stepID("a")));
        decisions.decide(QUuid::createUuid(), true);
        QCOMPARE(test.approvals.pending().size(), 1);
        decisions.decide(request, true);
        QVERIFY(test.approvals.pending().isEmpty());
        const Line *reply = test.answer();
        QVERIFY(reply);
        QCOMPARE(reply->text, "a: once\n");
        QVERIFY(reply->actions.contains("Allowed · " + reply->actions.last().section(" · ", 1)));
    }

    void remembersACommandForItsChat()
    {
        TestWorkspace test;
        // The agent counts its answers from its start.
        const auto run = [](const QByteArray &text, int count) {
            return "[" + command("a", text) + "{'answers': " + QByteArray::number(count) + "}]";
        };
        test.send(run("ls", 1));
        test.workspace.approvals()->decisions()->allowCommands(test.request(), UserDecisions::CommandScope::command);
        QVERIFY(test.answer());
        QCOMPARE(test.workspace.approvals()->mode()->commandLabel(), "1 command allowed");

        test.send(run("ls", 2));
        QVERIFY(test.answer());
        QCOMPARE(test.library.currentChat()->lines.last().text, "a: once\n");

        test.send(run("ls -a", 3));
        QVERIFY(!test.request().isNull());
        test.turn.stop();

        test.workspace.chats()->select();
        test.send(run("ls", 1));
        QVERIFY(!test.request().isNull());
    }

    void refusesTheRestAfterARefusal()
    {
        TestWorkspace test;
        test.send("[" + command("a", "ls") + command("b", "pwd") + "{'answers': 2}]");
        const QUuid request = test.request();
        test.workspace.approvals()->decisions()->decide(request, false);
        const Line *reply = test.answer();
        QVERIFY(reply);
        QCOMPARE(reply->failure, "");
        QCOMPARE(reply->deniedKind, "execute");
        QVERIFY(test.approvals.pending().isEmpty());
        QVERIFY(reply->steps.size() > 0);
        QCOMPARE(reply->steps[0].outcome, Line::Step::Outcome::commandDenied);
    }

    void approvesSafeEditsForTheChat()
    {
        TestWorkspace test;
        test.send("[" + edit("a", "a.ts") + edit("b", "b.ts") + edit("c", ".env") + "{'answers': 3}]");
        const QUuid request = test.request();
        test.workspace.approvals()->decisions()->decide(request, true, UserDecisions::EditScope::chat);
        QCOMPARE(test.approvals.access(), Access::automatic);
        QVERIFY(test.workspace.approvals()->mode()->chatOnlyEdits());
        QTRY_COMPARE(test.approvals.pending().size(), 1);
        QCOMPARE(test.approvals.pending()[0].title, ".env");
    }

    void blocksSecretsInAutomaticMode()
    {
        TestWorkspace test;
        test.workspace.approvals()->mode()->change(Access::automatic);
        QCOMPARE(test.approvals.access(), Access::automatic);
        const QByteArray listed = "{'list': [{'id': 'per_1', 'sessionID': 'ses_1', 'permission': 'edit', 'tool': "
                                  "{'callID': 'b'}, 'metadata': {'filepath': '$P/.env.local', 'diff': 'Index\\n"
                                  "@@ -0,0 +1 @@\\n+new'}}]}, ";
        test.send("[" + edit("a", "src/a.ts") + "{'answers': 1}, " + listed + edit("b", ".env.local") +
                  "{'answers': 3}, " + edit("c", "src/c.ts") + "{'answers': 4}]");
        const Line *reply = test.answer();
        QVERIFY(reply);
        QCOMPARE(reply->deniedKind, "blocked");
        QCOMPARE(reply->actions,
            QStringList({"Approved edit · src/a.ts", "Blocked by sandbox · .env.local", "Approved edit · src/c.ts"}));
        QVERIFY(QString(reply->text).endsWith("c: once\n"));
    }

    void notesWhatTheAgentHasBlockedByItself()
    {
        TestWorkspace test;
        test.workspace.approvals()->mode()->change(Access::automatic);
        const QByteArray end = "{'update': {'sessionUpdate': 'tool_call_update', 'toolCallId': 'a', 'title': 'write', "
                               "'status': 'failed', 'rawOutput': {'error': '.env" +
                               AgentConfig::unasked.toUtf8() + "'}}}";
        test.send("[" + end + "]");
        const Line *reply = test.answer();
        QVERIFY(reply);
        QCOMPARE(reply->failure, "");
        QCOMPARE(reply->deniedKind, "blocked");
        QCOMPARE(reply->steps.value(0).outcome, Line::Step::Outcome::denied);
        QCOMPARE(reply->actions.last(), "Blocked by sandbox · .env");
    }

    // Such an agent would end its turn if it were refused anything.
    void asksAboutSecretsWhenTheAgentWasStartedToAsk()
    {
        TestWorkspace test;
        test.send("[" + edit("a", ".env") + edit("b", "b.ts") + "{'answers': 2}]");
        QVERIFY(!test.request().isNull());
        test.workspace.approvals()->mode()->change(Access::automatic);
        QTRY_COMPARE(test.approvals.pending().size(), 1);
        QCOMPARE(test.approvals.pending()[0].title, ".env");
        test.workspace.approvals()->decisions()->decide(test.request(), true);
        QVERIFY(test.answer());
    }

    void choosingHowToWorkKeepsWhatIsShared()
    {
        TestWorkspace test;
        ComputerUse &computer = test.workspace.core().computer;
        computer.shareWindow();
        test.workspace.approvals()->mode()->change(Access::automatic);
        test.composer.changeEffort(Effort::high);
        QVERIFY(computer.isWindowShared());
    }

    void asksAgainWhenTheUserWantsTo()
    {
        TestWorkspace test;
        test.workspace.approvals()->mode()->change(Access::automatic);
        test.send("[{'wait': 60000}]");
        QTRY_VERIFY(test.turn.agent());
        QVERIFY(test.workspace.approvals()->mode()->willInterrupt());
        test.workspace.approvals()->mode()->change(Access::ask);
        QVERIFY(!test.turn.isRunning());
        QCOMPARE(test.library.currentChat()->lines.last().failure,
            "Switched to Ask for approval. Continue to review commands before they run.");
    }

    void sendsTheReasonOfARefusal()
    {
        TestWorkspace test;
        test.send("[" + command("a", "rm x") + "{'answers': 1}]");
        const QUuid request = test.request();
        QVERIFY(!test.workspace.sending()->redirect(request, " \n"));
        QVERIFY(test.workspace.sending()->redirect(request, " Keep it. "));
        const Line *reply = test.answer();
        QVERIFY(reply && QString(reply->text).endsWith("Current request:\nKeep it.\n"));
        QVERIFY(QString(reply->text).contains("User stopped this turn before granting approval."));
    }

    void asksForNothingAfterTheTurn()
    {
        TestWorkspace test;
        test.send("[" + command("a", "ls") + "{'wait': 300}, " +
                  "{'update': {'sessionUpdate': 'agent_message_chunk', 'content': {'type': 'text', 'text': 'Done'}}}]");
        const QUuid request = test.request();
        const Line *reply = test.answer();
        QVERIFY(reply);
        QCOMPARE(reply->failure, "");
        QVERIFY(test.approvals.pending().isEmpty());
        test.workspace.approvals()->decisions()->decide(request, true);
        QVERIFY(!test.turn.isRunning());
    }

    void endsWhenTheFolderIsAnother()
    {
        TestWorkspace test;
        test.send("[" + command("a", "ls") + "{'answers': 1}]");
        const QUuid request = test.request();
        const QString folder = test.project.path();
        QVERIFY(QDir().rename(folder, folder + ".old") && QDir().mkdir(folder));
        test.workspace.approvals()->decisions()->decide(request, true);
        QVERIFY(!test.turn.isRunning());
        QVERIFY(test.workspace.project()->needsReconnect());
        QVERIFY(QDir().rmdir(folder) && QDir().rename(folder + ".old", folder));
    }
};

QTEST_MAIN(ApprovalsTest)
#include "ApprovalsTest.moc"
