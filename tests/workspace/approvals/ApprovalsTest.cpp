#include "tests/workspace/turn/Desk.h"

// What the real agent sends for a command and for a change of a file, shortened.
static QByteArray command(const QByteArray &id, const QByteArray &text)
{
    const QByteArray call = "'toolCallId': '" + id +
                            "', 'title': 'bash', 'kind': 'execute', 'rawInput': {'command': '" + text +
                            "', 'workdir': '$P'}, 'locations': [{'path': '$P'}]";
    return "{'ask': {" + call + "}}, {'update': {'sessionUpdate': 'tool_call_update', 'status': 'in_progress', " +
           call + "}}, ";
}

static QByteArray edit(const QByteArray &id, const QByteArray &file)
{
    return "{'ask': {'toolCallId': '" + id + "', 'title': '$P/" + file +
           "', 'kind': 'edit', 'locations': [{'path': '$P/" + file + "'}], 'rawInput': {'filepath': '$P/" + file +
           "', 'diff': 'Index\\n@@ -0,0 +1 @@\\n+new'}, 'content': " + "[{'type': 'diff', 'path': '$P/" + file +
           "', 'newText': 'new'}]}}, ";
}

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
        Desk desk;
        UserDecisions &decisions = *desk.workspace.decisions();
        desk.send("[" + command("a", "ls") + "{'answers': 1}]");
        const QUuid request = desk.request();
        QVERIFY(!request.isNull());
        QCOMPARE(desk.workspace.steps()->pendingStepIDs(), QStringList(desk.turn.writer.stepID("a")));
        decisions.decide(QUuid::createUuid(), true);
        QCOMPARE(desk.approvals.pending().size(), 1);
        decisions.decide(request, true);
        QVERIFY(desk.approvals.pending().isEmpty());
        const Line *reply = desk.answer();
        QVERIFY(reply);
        QCOMPARE(reply->text, "a: once\n");
        QVERIFY(reply->actions.contains("Allowed · " + reply->actions.last().section(" · ", 1)));
    }

    void remembersACommandForItsChat()
    {
        Desk desk;
        // The agent counts its answers from its start.
        const auto run = [](const QByteArray &text, int count) {
            return "[" + command("a", text) + "{'answers': " + QByteArray::number(count) + "}]";
        };
        desk.send(run("ls", 1));
        desk.workspace.decisions()->allowCommands(desk.request(), UserDecisions::command);
        QVERIFY(desk.answer());
        QCOMPARE(desk.workspace.accessMode()->commandLabel(), "1 command allowed");

        desk.send(run("ls", 2));
        QVERIFY(desk.answer());
        QCOMPARE(desk.library.currentChat()->lines.last().text, "a: once\n");

        desk.send(run("ls -a", 3));
        QVERIFY(!desk.request().isNull());
        desk.turn.stop();

        desk.workspace.chats()->select();
        desk.send(run("ls", 1));
        QVERIFY(!desk.request().isNull());
    }

    void refusesTheRestAfterARefusal()
    {
        Desk desk;
        desk.send("[" + command("a", "ls") + command("b", "pwd") + "{'answers': 2}]");
        const QUuid request = desk.request();
        desk.workspace.decisions()->decide(request, false);
        const Line *reply = desk.answer();
        QVERIFY(reply);
        QCOMPARE(reply->failure, "");
        QCOMPARE(reply->deniedKind, "execute");
        QVERIFY(desk.approvals.pending().isEmpty());
        QVERIFY(reply->steps.size() > 0);
        QCOMPARE(reply->steps[0].outcome, Line::Step::Outcome::commandDenied);
    }

    void approvesSafeEditsForTheChat()
    {
        Desk desk;
        desk.send("[" + edit("a", "a.ts") + edit("b", "b.ts") + edit("c", ".env") + "{'answers': 3}]");
        const QUuid request = desk.request();
        desk.workspace.decisions()->decide(request, true, UserDecisions::chat);
        QCOMPARE(desk.approvals.access(), Access::automatic);
        QVERIFY(desk.workspace.accessMode()->chatOnlyEdits());
        QTRY_COMPARE(desk.approvals.pending().size(), 1);
        QCOMPARE(desk.approvals.pending()[0].title, ".env");
    }

    void blocksSecretsInAutomaticMode()
    {
        Desk desk;
        desk.workspace.accessMode()->change(Access::automatic);
        QCOMPARE(desk.approvals.access(), Access::automatic);
        desk.send("[" + edit("a", "src/a.ts") + "{'answers': 1}, " + edit("b", ".env.local") + "{'answers': 2}]");
        const Line *reply = desk.answer();
        QVERIFY(reply);
        QCOMPARE(reply->deniedKind, "blocked");
        QCOMPARE(reply->actions, QStringList({"Approved edit · src/a.ts", "Blocked by sandbox · .env.local"}));
    }

    void asksAgainWhenTheUserWantsTo()
    {
        Desk desk;
        desk.workspace.accessMode()->change(Access::automatic);
        desk.send("[{'wait': 60000}]");
        QTRY_VERIFY(desk.turn.agent());
        QVERIFY(desk.workspace.accessMode()->willInterrupt());
        desk.workspace.accessMode()->change(Access::ask);
        QVERIFY(!desk.turn.isRunning());
        QCOMPARE(desk.library.currentChat()->lines.last().failure,
            "Switched to Ask for approval. Continue to review commands before they run.");
    }

    void sendsTheReasonOfARefusal()
    {
        Desk desk;
        desk.send("[" + command("a", "rm x") + "{'answers': 1}]");
        const QUuid request = desk.request();
        QVERIFY(!desk.workspace.sending()->redirect(request, " \n"));
        QVERIFY(desk.workspace.sending()->redirect(request, " Keep it. "));
        const Line *reply = desk.answer();
        QVERIFY(reply && QString(reply->text).endsWith("Current request:\nKeep it.\n"));
        QVERIFY(QString(reply->text).contains("User stopped this turn before granting approval."));
    }

    void asksForNothingAfterTheTurn()
    {
        Desk desk;
        desk.send("[" + command("a", "ls") + "{'wait': 300}, " +
                  "{'update': {'sessionUpdate': 'agent_message_chunk', 'content': {'type': 'text', 'text': 'Done'}}}]");
        const QUuid request = desk.request();
        const Line *reply = desk.answer();
        QVERIFY(reply);
        QCOMPARE(reply->failure, "");
        QVERIFY(desk.approvals.pending().isEmpty());
        desk.workspace.decisions()->decide(request, true);
        QVERIFY(!desk.turn.isRunning());
    }

    void endsWhenTheFolderIsAnother()
    {
        Desk desk;
        desk.send("[" + command("a", "ls") + "{'answers': 1}]");
        const QUuid request = desk.request();
        const QString folder = desk.project.path();
        QVERIFY(QDir().rename(folder, folder + ".old") && QDir().mkdir(folder));
        desk.workspace.decisions()->decide(request, true);
        QVERIFY(!desk.turn.isRunning());
        QVERIFY(desk.workspace.project()->needsReconnect());
        QVERIFY(QDir().rmdir(folder) && QDir().rename(folder + ".old", folder));
    }
};

QTEST_MAIN(ApprovalsTest)
#include "ApprovalsTest.moc"
