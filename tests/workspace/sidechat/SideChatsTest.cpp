/*
 * Tests the side chat, its saved conversations and its tabs against a fake model that answers only
 * when told to. A test sets a draft and sends it, lets the model reply or fail, and then compares
 * the lines, the draft, the failure text and the saved conversations. Sending and saving finish
 * later, so most checks after a reply poll until the state is reached. Each test gets its own
 * workspace with an already loaded library, and the helpers only hand out parts of it.
 */
#include "workspace/sidechat/SideChats.h"

#include "base/inBackground.h"
#include "tests/resultOf.h"
#include "tests/TestWorkspace.h"
#include "workspace/chats/Chats.h"
#include "workspace/tabs/RightPane.h"

#include <QThreadPool>

class SideChatsTest : public QObject
{
    Q_OBJECT

private:
    // The helpers return references into this object, so nothing they return may be kept beyond
    // one test.
    std::unique_ptr<TestWorkspace> test;

    SideChats &sideChats() { return *test->workspace.sideChats(); }
    SideChatSession &chat() { return *sideChats().chatSession(); }
    ConversationRows &list() { return *sideChats().conversations(); }
    FakeModel &model() { return test->services.models; }
    const QList<Conversation> &saved() { return test->library.content().conversations; }
    // Opens the vault anew with the same keys, so it sees what was written and not what the
    // library merely holds in memory.
    QList<Conversation> onDisk() { return Vault::open(test->services.keys).load().conversations; }

    // The text goes through the draft, as typed text does. If the session refuses to send, the
    // text is still there as the draft, which several tests check.
    static void send(SideChatSession &session, const QString &text)
    {
        session.setDraft(text);
        session.send();
    }
    // Fits only requests that the session accepts, because the reply is given right after sending.
    // A failed wait returns from this helper alone: the test is marked as failed but runs on.
    void exchange(SideChatSession &session, const QString &question, const QString &reply)
    {
        send(session, question);
        model().say(reply);
        QTRY_VERIFY(!session.isPending());
    }
    static QStringList texts(const QList<Line> &lines)
    {
        QStringList texts;
        for (const Line &line : lines)
            texts.append(line.text);
        return texts;
    }
    QStringList titles()
    {
        QStringList titles;
        for (const ConversationRow &row : list().results()->records())
            titles.append(row.title);
        return titles;
    }
    // The new tab becomes the current one, so the pane's current tab can be visited and returned.
    // The pointer is good until that tab is closed.
    WebTab *newSideChatTab()
    {
        test->workspace.pane()->newTab();
        test->workspace.pane()->tab()->visit(TabPane::sideChat);
        return test->workspace.pane()->tab();
    }

private slots:
    void init()
    {
        test = std::make_unique<TestWorkspace>();
        QVERIFY(resultOf(test->library.load()));
        // In this mode, starting a chat gives the side chat a new conversation, which several
        // tests rely on.
        test->workspace.window()->setMode(WindowState::Mode::chat);
    }

    void cleanup() { test.reset(); }

    void eachReplySavesItsConversationOnTop()
    {
        // Blank text isn't sent, and the draft stays exactly as typed.
        send(chat(), " \n ");
        QVERIFY(chat().isEmpty() && chat().draft() == " \n ");

        // The conversation has its ID before anything is sent. The request carries the same one,
        // and it later serves to open the saved conversation.
        const QUuid owls = chat().cacheID();
        exchange(chat(), " Owls?\n", "Birds.");
        QCOMPARE(model().requests[0].chat, owls);
        QCOMPARE(model().requests[0].token, "t");
        test->workspace.chats()->startChat();
        QVERIFY(chat().isEmpty() && chat().cacheID() != owls);
        exchange(chat(), "Bats?", "No birds.");
        QTRY_COMPARE(titles(), QStringList({"Bats?", "Owls?"}));

        chat().open(owls);
        exchange(chat(), "All?", "All.");
        // A new reply moves the older conversation back to the top, while its title stays the
        // first question.
        QTRY_COMPARE(titles(), QStringList({"Owls?", "Bats?"}));
        QCOMPARE(texts(onDisk()[0].lines), QStringList({"Owls?", "Birds.", "All?", "All."}));
    }

    void eachConversationKeepsItsDraft()
    {
        exchange(chat(), "Owls?", "Birds.");
        const QUuid owls = chat().cacheID();
        chat().setDraft("More of owls");
        // A null ID stands for the new, still unsaved conversation, which has a draft of its own.
        chat().open({});
        QCOMPARE(chat().draft(), "");
        chat().setDraft("Something new");
        chat().open(owls);
        QCOMPARE(chat().draft(), "More of owls");

        chat().deleteConversation(owls);
        QVERIFY(chat().isEmpty() && onDisk().isEmpty());
        // Deleting the open conversation leads back to the new one, together with the draft that
        // was waiting there.
        QCOMPARE(chat().draft(), "Something new");
        exchange(chat(), chat().draft(), "What?");
        chat().open({});
        // Sending used up the draft, so the next new conversation starts empty.
        QCOMPARE(chat().draft(), "");
    }

    void nothingChangesWhileARequestIsOut()
    {
        exchange(chat(), "Owls?", "Birds.");
        const QUuid owls = chat().cacheID();
        // This request is never answered, so everything below meets a session that is still
        // waiting.
        send(chat(), "All?");
        send(chat(), "Really?");
        test->workspace.chats()->startChat();
        QCOMPARE(test->workspace.window()->notice(), "Stop the current reply first");
        chat().open({});
        chat().deleteConversation(owls);
        chat().select(ChatModel::uncensored, true);
        chat().selectEffort(Effort::high);
        QCOMPARE(texts(chat().lines()), QStringList({"Owls?", "Birds.", "All?"}));
        // The second text wasn't sent, but it isn't lost either.
        QCOMPARE(chat().draft(), "Really?");
        QVERIFY(saved().size() == 1 && chat().model() == ChatModel::privateAI && chat().effort() == Effort::medium);
    }

    void aRequestWithoutReplyGivesItsTextBack_data()
    {
        QTest::addColumn<QString>("end");
        QTest::addColumn<QString>("failure");
        QTest::newRow("stopped") << "stop"
                                 << "";
        // The reply does arrive, but the account's token has changed since the request was sent,
        // so it is dropped without a failure text.
        QTest::newRow("signed in meanwhile") << "account"
                                             << "";
        // The request fails because of the sign-out, so the error the model reports isn't shown.
        QTest::newRow("signed out, which breaks it off") << "cut"
                                                         << "";
        QTest::newRow("refused") << "402"
                                 << "Free allowance used. Sign in with Apple or Google for daily usage.";
        QTest::newRow("empty") << "empty"
                               << "The model returned an empty reply. Try again.";
    }
    void aRequestWithoutReplyGivesItsTextBack()
    {
        QFETCH(QString, end);
        // Its high effort costs no more, so a refusal doesn't speak of it.
        chat().select(ChatModel::uncensored, true);
        chat().selectEffort(Effort::high);
        send(chat(), "Owls?");
        // The request has to be out first, or the endings below would find nothing to stop or
        // answer.
        QTRY_COMPARE(model().openCount(), 1);
        chat().setDraft("And bats?");
        if (end == "stop") {
            chat().stop();
        } else if (end == "402") {
            model().answer({.status = 402});
        } else if (end == "cut") {
            test->library.changeOutsideChats().account.reset();
            model().fail("Couldn’t verify the reply.");
        } else {
            if (end == "account")
                test->library.changeOutsideChats().account->token = "another";
            model().say(end == "empty" ? "" : "Birds.");
        }
        QTRY_VERIFY(!chat().isPending());
        QTEST(chat().failure(), "failure");
        // The returned question goes before what was typed meanwhile, with an empty line between,
        // so neither text is lost.
        QCOMPARE(chat().draft(), "Owls?\n\nAnd bats?");
        QVERIFY(chat().isEmpty() && saved().isEmpty() && model().openCount() == 0);
    }

    void keepsHalfAReplyAndSaysSo()
    {
        send(chat(), "Owls?");
        // A finish reason of "length" means the reply was cut off. Unlike an empty reply, the part
        // that came is worth keeping and is saved with its question.
        model().answer({200, {}, R"({"choices": [{"message": {"content": "Bir"}, "finish_reason": "length"}]})"});
        QTRY_COMPARE(chat().failure(), "The model ran out of room before this was finished.");
        QTRY_COMPARE(texts(saved().value(0).lines), QStringList({"Owls?", "Bir"}));
        exchange(chat(), "Go on", "ds.");
        // The next complete reply clears the failure.
        QCOMPARE(chat().failure(), "");
    }

    void aBusyServiceIsLeftAloneForItsTime()
    {
        send(chat(), "Owls?");
        model().answer({.status = 503, .retryAfter = "3600"});
        QTRY_COMPARE(chat().failure(), "DeepSeek is busy. Try again shortly.");
        // The question is back in the draft, but during the pause a further attempt sends nothing
        // and leaves it there.
        chat().send();
        QVERIFY(!chat().isPending() && chat().draft() == "Owls?");

        // Replaces the hour with one second, so the test can see the text change by itself once
        // the pause is over.
        test->workspace.core().pause.recordResponse(503, "1");
        QTRY_COMPARE(chat().failure(), "DeepSeek was busy. You can try again now.");
    }

    void aFailedSaveIsToldInTheChat()
    {
        const QString sentence = "Couldn’t save this chat on this computer.";
        // From here on saving fails, but the conversation stays usable in memory, as the count
        // below shows.
        test->spoilLibrary();
        exchange(chat(), "Owls?", "Birds.");
        QCOMPARE(chat().failure(), sentence);
        QCOMPARE(saved().size(), 1);
        // Deleting has to save too, so it meets the same failure.
        chat().deleteConversation(chat().cacheID());
        QCOMPARE(chat().failure(), sentence);
    }

    void theGuestThatItSignsUpOwnsTheScheduledTasks()
    {
        // The task is added without an owner. The first request signs up a guest, and from then on
        // the task must have one.
        test->library.changeOutsideChats().scheduled.append(ScheduledTask());
        exchange(chat(), "Owls?", "Birds.");
        QVERIFY(!test->library.content().scheduled[0].owner.isEmpty());
    }

    void eachModelKeepsItsEffort()
    {
        chat().selectEffort(Effort::xhigh);
        // With false as the second argument this model isn't taken, and the earlier choice stays.
        chat().select(ChatModel::uncensored, false);
        QCOMPARE(chat().model(), ChatModel::privateAI);
        chat().select(ChatModel::uncensored, true);
        chat().selectEffort(Effort::none);
        // This model doesn't accept the effort "none" and keeps medium. That also shows that the
        // other model's xhigh wasn't carried over.
        QCOMPARE(chat().effort(), Effort::medium);
        chat().select(ChatModel::privateAI, false);
        QCOMPARE(chat().effort(), Effort::xhigh);
    }

    void tabsKeepTheirOwnLinesAndSaveNone()
    {
        WebTab *first = newSideChatTab(), *second = newSideChatTab();
        first->sideChat()->select(ChatModel::uncensored, true);
        // Changed after the tab was opened, yet the tab's request carries it, as the tier below
        // shows.
        test->composer.changeEffort(Effort::high);
        exchange(*first->sideChat(), "Owls?", "Birds.");
        QCOMPARE(model().requests[0].tier, "high");
        exchange(*second->sideChat(), "Bats?", "No birds.");
        QCOMPARE(texts(first->sideChat()->lines()), QStringList({"Owls?", "Birds."}));
        QCOMPARE(texts(second->sideChat()->lines()), QStringList({"Bats?", "No birds."}));
        QVERIFY(saved().isEmpty());

        send(*second->sideChat(), "Sure?");
        QTRY_COMPARE(model().openCount(), 1);
        QVERIFY(sideChats().hasPending());
        // Closing a tab breaks off its request, so no reply can arrive for a session that is gone.
        test->workspace.pane()->closeTab(second);
        QVERIFY(model().openCount() == 0 && !sideChats().hasPending());
        QTRY_VERIFY(!sideChats().holdsText());
    }

    void aTurnAndARequestLeaveEachOtherAlone()
    {
        // Keeps the agent's turn busy for a minute, far longer than the test needs.
        test->send("[{'wait': 60000}]");
        QTRY_VERIFY(test->turn.isRunning());
        exchange(chat(), "Owls?", "Birds.");
        send(chat(), "All?");
        chat().stop();
        QVERIFY(test->turn.isRunning());
        // The stop gave "All?" back as the draft, so this sends the same question again.
        chat().send();
        test->turn.stop();
        model().say("All.");
        // Two questions with their replies make four lines. The stopped attempt left none, and
        // stopping the turn didn't touch the second request.
        QTRY_COMPARE(chat().lines().size(), 4);
    }

    void theSearchLooksAtEveryLine()
    {
        test->library.changeOutsideChats().conversations = {
            {.lines = {{.user = true, .text = "Owls\nand"}, {.text = "They hunt über nacht."}}},
            {.lines = {{.user = true, .text = QString(90, 'b')}}},
        };
        // A title is the first line with its line break turned into a space, cut to 80 characters:
        // of the 90 letters, 80 remain.
        const QStringList all{"Owls and", QString(80, 'b')};
        QTRY_COMPARE(titles(), all);
        // Only asks for confirmation. Both conversations are still listed at the end.
        sideChats().startDelete(saved()[0].id);
        QCOMPARE(test->workspace.window()->alerts()->targetName(), all[0]);
        list().openSearch();
        // Found in the reply, not in the title, and regardless of case even for a letter outside
        // ASCII.
        list().find("ÜBER");
        QTRY_COMPARE(titles(), QStringList{all[0]});
        // The trailing space counts: trimmed to "b", the search would find both conversations.
        list().find("b ");
        QTRY_COMPARE(titles(), QStringList());
        // The search that is still running must not show its result afterwards.
        list().find("bbb");
        test->workspace.chats()->startChat();
        // First the search has to finish on its thread, then its result has to be delivered here.
        // Only after both steps would a late result show up in the list.
        workerThreads().waitForDone();
        QCoreApplication::processEvents();
        QVERIFY(!list().chatSearch());
        QCOMPARE(titles(), all);
    }
};

QTEST_GUILESS_MAIN(SideChatsTest)
#include "SideChatsTest.moc"
