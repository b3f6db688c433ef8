#include "engine/relay/Relay.h"
#include "tests/workspace/turn/Desk.h"

#include <QPointer>

static QString asksFor(const HttpRequest &request)
{
    return request.url.path();
}

static const QByteArray goesOn = "[{'wait': 60000}]";

class TurnTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
    }

    void keepsTheAgentWhileNothingElseChanges()
    {
        Desk desk;
        desk.send("Hello");
        const Line *reply = desk.answer();
        QVERIFY(reply);
        QCOMPARE(reply->text, "Hello\n");
        QCOMPARE(reply->failure, "");
        QCOMPARE(desk.library.currentChat()->title(), "Hello");
        QCOMPARE(desk.composer.draft(), "");
        // Before the turn whether the account may go on, and afterwards how much is left of its allowance.
        QTRY_COMPARE(std::ranges::count(desk.services.http.requests, "/account", asksFor), 2);

        const Agent *agent = desk.turn.agent();
        desk.send("Again");
        QCOMPARE(desk.answer()->text, "Again\n");
        QCOMPARE(desk.turn.agent(), agent);

        desk.composer.changeEffort(int(Effort::high));
        desk.send("More");
        QCOMPARE(desk.answer()->text,
            "Previous conversation (context only):\nUser: Hello\nAssistant: Hello\n\nUser: Again\nAssistant: Again\n\n"
            "Current request:\nMore\n");
    }

    void asksNothingBeforeTheAccountIsChecked()
    {
        Desk desk;
        desk.services.http.answers["/account"] = {.status = 403, .headers = {}, .body = "{}"};
        desk.services.http.time = std::chrono::seconds(2);
        desk.send("Hello");
        // The agent gets ready while the backend thinks.
        QTRY_VERIFY(desk.turn.agent());
        const Line *request = desk.answer();
        QVERIFY(request && request->user);
        QVERIFY(!request->failure.isEmpty());
        QCOMPARE(desk.composer.draft(), "Hello");
        QVERIFY(!desk.turn.agent());
    }

    void beginsWithTheModeThatWasChosenLast()
    {
        Desk desk;
        desk.services.http.time = std::chrono::seconds(1);
        desk.send("Hello");
        QTRY_VERIFY(desk.turn.agent());
        QCOMPARE(desk.turn.agent()->access(), Access::ask);
        desk.workspace.accessMode()->change(Access::automatic);
        QCOMPARE(desk.answer()->text, "Hello\n");
        QCOMPARE(desk.turn.agent()->access(), Access::automatic);
    }

    void interruptsWithAMessage()
    {
        Desk desk;
        desk.send(goesOn);
        QTRY_VERIFY(desk.turn.agent());
        QVERIFY(desk.workspace.sending()->canSteer());
        emit desk.turn.agent()->text("Half an answer");
        const QPointer<Agent> former = desk.turn.agent();
        desk.send("Stop that");
        const Line *reply = desk.answer();
        QVERIFY(reply);
        QVERIFY(QString(reply->text).contains("The user interrupted the preceding turn."));
        QVERIFY(!former);
        const QList<Line> &lines = desk.library.currentChat()->lines;
        QCOMPARE(lines.size(), 4);
        QCOMPARE(lines[1].text, "Half an answer");
    }

    void stopsAndRemovesAnEmptyReply()
    {
        Desk desk;
        desk.send(goesOn);
        QTRY_VERIFY(desk.turn.isRunning());
        desk.turn.stop();
        QVERIFY(!desk.turn.isRunning());
        QCOMPARE(desk.library.currentChat()->lines.size(), 1);
        // Nothing of it comes back later.
        QTest::qWait(300);
        QVERIFY(!desk.turn.agent());
    }

    void givesAnUnansweredRequestBack()
    {
        Desk desk;
        desk.send("[{'exit': 1}]");
        const Line *request = desk.answer();
        QVERIFY(request && request->user);
        QVERIFY(!request->failure.isEmpty());
        QCOMPARE(desk.composer.draft(), request->text);

        // Sent again it is the same request, not a second one.
        desk.workspace.sending()->send();
        QVERIFY(desk.answer());
        QCOMPARE(desk.library.currentChat()->lines.size(), 1);

        desk.composer.setDraft({});
        desk.send("[{'wait': 200}, {'exit': 1}]");
        QTRY_VERIFY(desk.turn.isRunning());
        desk.composer.setDraft("Something new");
        QVERIFY(desk.answer());
        QCOMPARE(desk.composer.draft(), "Something new");
    }

    void resumesAnInterruptedReply()
    {
        Desk desk;
        desk.send("[{'update': {'sessionUpdate': 'agent_message_chunk', 'content': {'type': 'text', 'text': 'Half'}}}, "
                  "{'wait': 100}, {'exit': 1}]");
        const Line *reply = desk.answer();
        QVERIFY(reply && !reply->failure.isEmpty());
        const QUuid id = reply->id;
        desk.workspace.sending()->resumeInterrupted(QUuid::createUuid());
        QVERIFY(!desk.turn.isRunning());

        desk.workspace.sending()->resumeInterrupted(id);
        reply = desk.answer();
        QVERIFY(reply);
        QCOMPARE(desk.library.currentChat()->lines.size(), 2);
        QCOMPARE(reply->id, id);
        QCOMPARE(reply->failure, "");
        QVERIFY(QString(reply->text).startsWith("Half\n\nPrevious conversation (context only):\nUser: "));
        QVERIFY(QString(reply->text)
                    .endsWith("\nContinue the interrupted task. Check the current files first and finish only the "
                              "remaining work.\n"));
    }

    void waitsForAttachments()
    {
        Desk desk;
        desk.composer.pendingImports = {QUuid::createUuid()};
        desk.send("Hello");
        QVERIFY(!desk.turn.isRunning());
        QVERIFY(desk.composer.sendsAfterImport());
        desk.composer.setDraft("Hello again");
        QVERIFY(!desk.composer.sendsAfterImport());
    }

    void goesOnBesideAnotherChat()
    {
        Desk desk;

        desk.send("[{'wait': 1000}, {'update': {'sessionUpdate': 'agent_message_chunk', 'content': {'type': 'text', "
                  "'text': 'Done'}}}]");
        QTRY_VERIFY(desk.turn.isRunning());
        const QUuid chat = desk.turn.workingID;
        desk.workspace.chats()->select();
        QVERIFY(desk.turn.inBackground());
        desk.send("Meanwhile");
        QCOMPARE(desk.workspace.window()->notice(), "Another chat is running");
        QTRY_VERIFY_WITH_TIMEOUT(!desk.turn.isRunning(), 20'000);
        QVERIFY(desk.workspace.window()->notice().startsWith("Completed · [{"));
        QCOMPARE(desk.library.chat(chat)->lines.last().text, "Done");
        QCOMPARE(desk.composer.draft(), "Meanwhile");
    }

    void waitsWhenTheModelIsBusy()
    {
        Desk desk;
        desk.send("Hello");
        QTRY_VERIFY(desk.turn.activeRelay());
        emit desk.turn.activeRelay()->modelResponse(200, {});
        QVERIFY(desk.answer());
        emit desk.turn.activeRelay()->modelResponse(200, {}); // Too late: another chat may be on the screen.
        QCOMPARE(desk.library.currentChat()->lines.last().modelRequests, 1);
        emit desk.turn.activeRelay()->modelResponse(503, "120");
        desk.send("Again");
        QCOMPARE(desk.workspace.window()->notice(), "DeepSeek is busy. Try again shortly.");
        QVERIFY(!desk.turn.isRunning());
        QCOMPARE(desk.composer.draft(), "Again");
    }
};

QTEST_MAIN(TurnTest)
#include "TurnTest.moc"
