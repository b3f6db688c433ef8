/*
 * Tests that Git phrases typed into a chat, and the same requests sent by the agent, reach the
 * project's repository only through an approved card. A typical test types a phrase, reads the
 * card it raises, approves it and compares the last line of the chat, then asks Git itself what
 * really happened. The helper class remembers which chat the phrase went to, so the result can
 * still be read after another chat is opened. Remotes are bare repositories in a temporary home,
 * so pushes can be inspected with plain Git commands.
 */
#include "workspace/shipping/Shipping.h"

#include "tests/GitServers.h"
#include "tests/resultOf.h"
#include "tests/workspace/tools/ToolTurn.h"
#include "workspace/chats/Chats.h"

#include <QSignalSpy>

static const QString declined = "Request declined or expired.";
static const QString notForeground = "Requires an active foreground project chat.";

class ShippingChat : public ToolTurn
{
public:
    const GitHome home;
    const TestRepository terminal;

    // Relative names in a script mean the project folder, while names under ~ reach remotes and
    // marker files outside it.
    QByteArray sh(const QString &script) const { return terminal.sh("cd " + project.path() + "; " + script); }
    QByteArray commitCount() const { return sh("git rev-list --all --count"); }

    /// Waits for the next card.
    QString nextCard() const
    {
        // A card that already has an answer doesn't count. A call right after a reply therefore
        // waits for the following question instead of returning the one just answered.
        const auto isOpen = [this] { return prompts.toolPrompt() && !prompts.toolPrompt()->answer(); };
        // A timeout gives a null string, which the callers' comparisons then report as a failure.
        return QTest::qWaitFor(isOpen, 20'000) ? card() : QString();
    }
    /// The last line of the first chat, once no run is left.
    QString outcome() const
    {
        // The result of the wait is dropped on purpose: after a timeout, the comparison of the
        // last line shows what the chat got stuck on.
        std::ignore = QTest::qWaitFor([this] { return !turn.isRunning(); }, 20'000);
        return library.chat(m_chat)->lines.last().text;
    }
    /// Gives the card.
    QString type(const QByteArray &phrase)
    {
        send(phrase);
        const QString shown = nextCard();
        // Kept while the phrase's chat is still the current one, because a test may open another
        // chat before it asks for the outcome.
        m_chat = library.content().current;
        return shown;
    }
    QString typeAndConfirm(const QByteArray &phrase)
    {
        type(phrase);
        approve();
        return outcome();
    }
    /// As the agent's command.
    Task<QString> post(QByteArray json) { co_return co_await turn.activeRelay()->ship(json.replace('\'', '"')); }

private:
    QUuid m_chat;
};

class ShippingTest : public QObject
{
    Q_OBJECT

private slots:
    void typedPhrasesPublishAFolderWithoutTheModel()
    {
        ShippingChat chat;
        const SshGitServer server(chat.home);
        chat.sh("git init -q --bare ~/owner/r.git; touch a.txt .env");
        // Pauses the model for the whole test, so whatever succeeds below did so without it.
        chat.workspace.core().pause.recordResponse(503, "120");
        QVERIFY(chat.workspace.sending()->isModelPaused());

        QCOMPARE(chat.type("Initialize Git"), "Initialize Git?\n" + chat.project.path() + " · main");
        QCOMPARE(chat.turn.status(), "Waiting for approval");
        chat.approve();
        QCOMPARE(chat.outcome(), "Initialized Git on main. No files were committed.");
        // Of the two untracked files, .env is held back as a possible credential file, which
        // leaves one to commit. The listing of the remote branch below confirms that only a.txt
        // arrived.
        QVERIFY(
            chat.typeAndConfirm("commit the changes").endsWith("(1 files).\nSkipping 1 possible credential files."));
        QCOMPARE(
            chat.typeAndConfirm("Connect to git@github.com:owner/r.git"), "Connected origin. No commits were pushed.");
        QVERIFY(chat.typeAndConfirm("push to new branch main").endsWith(" to origin/main."));

        QCOMPARE(chat.sh("git -C ~/owner/r.git ls-tree --name-only main"), "a.txt");
        // Four phrases, each with one line from the user and one answer, make eight lines.
        QCOMPARE(chat.library.currentChat()->lines.size(), 8);
        QVERIFY(!chat.turn.agent());
    }

    // A server that it runs for the user would end with it.
    void theAgentStaysAndHearsOfWhatWasTyped()
    {
        ShippingChat chat;
        chat.send("Hello");
        QVERIFY(chat.answer());
        const Agent *agent = chat.turn.agent();
        QVERIFY(agent);
        chat.typeAndConfirm("git init");
        chat.send("More");
        const Line *reply = chat.answer();
        QVERIFY(reply);
        // The same pointer means that the typed command neither ended nor replaced the agent.
        QCOMPARE(chat.turn.agent(), agent);
        // The agent took no part in the typed exchange, so it gets it as context with the next
        // message. "Hello" isn't repeated, since the agent answered that one itself.
        QCOMPARE(reply->text, "Previous conversation (context only):\nUser: git init\nAssistant: Initialized "
                              "Git on main. No files were committed.\nCurrent request:\nMore\n");
    }

    void aPushAsksForWhatIsUnclear()
    {
        ShippingChat chat;
        // Two remotes and no upstream leave the target open. Only b has a branch, live, and it is
        // one commit behind, so a push there has exactly the commit Two to deliver.
        chat.sh("git init -q; git commit -qm One --allow-empty; for r in a b; do git init -q --bare ~/$r; "
                "git remote add $r ~/$r; done; git push -q b main:live; git commit -qm Two --allow-empty");
        QCOMPARE(chat.type("push"), "Question\nWhich remote should I push to?");
        QCOMPARE(chat.turn.status(), "Waiting for your answer");
        // The blanks around the answer must not matter: the next question already names b.
        chat.prompts.toolPrompt()->reply(" b\n");
        QCOMPARE(chat.nextCard(), "Question\nWhich existing branch on b should receive this push?");
        chat.prompts.toolPrompt()->reply("live");
        QVERIFY(chat.nextCard().contains("→ b/live"));
        chat.approve();
        QVERIFY(chat.outcome().startsWith("Pushed "));
        QCOMPARE(chat.sh("git -C ~/b log -1 --format=%s live"), "Two");
    }

    void withoutAConfirmationNothingHappens_data()
    {
        QTest::addColumn<QString>("lastLine");
        QTest::newRow("cancel") << declined;
        QTest::newRow("another chat") << declined;
        // A stop adds no answer, so the user's own phrase remains the last line.
        QTest::newRow("stop") << "git init";
        QTest::newRow("another message") << "Previous conversation (context only):\nUser: git init\nAssistant: \nThis "
                                            "turn was stopped before its work was done.\nCurrent request:\nHello\n";
    }
    void withoutAConfirmationNothingHappens()
    {
        ShippingChat chat;
        QVERIFY(!chat.type("git init").isEmpty());
        // Some of these ways may delete the card, and the guarded pointer then becomes null
        // instead of dangling.
        const QPointer<ToolPrompt> card = chat.prompts.toolPrompt();
        const QByteArray way = QTest::currentDataTag();
        if (way == "cancel")
            card->decline();
        else if (way == "stop")
            chat.turn.stop();
        else if (way == "another message")
            QVERIFY((chat.send("Hello"), chat.answer()));
        else
            chat.workspace.chats()->startChat();
        // An approval that comes too late must not start the work after all, which the check for
        // .git at the end proves.
        if (card)
            card->approve();

        QTEST(chat.outcome(), "lastLine");
        QVERIFY(!chat.prompts.toolPrompt());
        QVERIFY(!QFile::exists(chat.project.path(".git")));
    }

    void theAgentHasOneRequestAtATime()
    {
        ShippingChat chat;
        QVERIFY(chat.begin());
        // Left unfinished on purpose, so that its card is still open when the second request
        // comes.
        Pending first(chat.post("{'action':'initialize'}"));
        QVERIFY(chat.nextCard().startsWith("Initialize Git?\nA command of the agent asks for this.\n"));
        QCOMPARE(problemOf(chat.post("{'action':'initialize'}")), notForeground);
        // The refusal of the second request leaves the first card as it was.
        QCOMPARE(chat.turn.status(), "Waiting for approval");
        chat.approve();
        QCOMPARE(first.outcome(), "Initialized Git on main. No files were committed.");
        // The command was only one step of the agent's turn, so the turn goes on after it.
        QCOMPARE(chat.turn.status(), "Working");

        // The turn now belongs to a chat that is no longer in front, so its command is refused
        // although no other request is open.
        chat.workspace.chats()->startChat();
        QCOMPARE(problemOf(chat.post("{'action':'push'}")), notForeground);
    }

    void whatIsConfirmedOutlivesAStop()
    {
        ShippingChat chat;
        // The hook reports through ~/began that the commit is under way and then holds it until
        // ~/go exists. That gives the test a commit which is confirmed but unfinished for as long
        // as it needs.
        chat.sh("git init -q; touch a.txt; cd .git/hooks; "
                "printf '#!/bin/sh\ntouch ~/began; until [ -e ~/go ]; do sleep 0.05; done' > pre-commit; chmod +x *");
        chat.type("commit the changes");
        chat.approve();
        // Stopping before the hook has begun would test a commit that may not have started yet.
        QTRY_VERIFY_WITH_TIMEOUT(QFile::exists(chat.home.path("began")), 20'000);
        chat.turn.stop();

        // The stopped turn is over, but its commit still runs, so a second Git request has to be
        // refused.
        chat.send("push");
        QTRY_COMPARE(QString(chat.library.currentChat()->lines.last().text), notForeground);
        // Must listen before the hook is released, or the refresh could come unnoticed.
        QSignalSpy refreshes(chat.workspace.project(), &CurrentProject::filesChanged);
        chat.home.write("go");
        QTRY_VERIFY_WITH_TIMEOUT(chat.commitCount() == "1" && !refreshes.isEmpty(), 20'000);
        // The turn that asked for the commit has ended, so the result is told in the window's
        // notice.
        QTRY_VERIFY(chat.workspace.window()->notice().startsWith("Committed "));
    }
};

QTEST_GUILESS_MAIN(ShippingTest)
#include "ShippingTest.moc"
