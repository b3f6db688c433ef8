/*
 * Runs side chats in a real window, both as the chat mode with its list of conversations and as a
 * tab of the right pane. A test types a question with ask(), which returns while the reply is
 * still pending, and then lets the fake model answer with say() or stops the question. Keys go to
 * whatever has the focus, so the helpers that open a composer wait until its editor has it. The
 * last test swaps the fake model for one reached through local services, to see that a reply with
 * a bad signature is dropped.
 */
#include "engine/inference/Near.h"
#include "tests/LocalServices.h"
#include "tests/resultOf.h"
#include "tests/TestWorkspace.h"
#include "tests/WindowOver.h"
#include "ui/transcript/ReadingPosition.h"
#include "workspace/sidechat/SideChats.h"
#include "workspace/tabs/RightPane.h"

class SideChatViewsTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<TestWorkspace> test;
    // Refers to the workspace inside test, so it is made after it and destroyed before it.
    std::unique_ptr<WindowOver> ui;

    // The session of the chat mode. A tab has one of its own, reached through the pane.
    SideChatSession &chat() { return *test->workspace.sideChats()->chatSession(); }
    FakeModel &model() { return test->services.models; }
    void key(const char *keys) { QTest::keySequence(ui->window, QKeySequence(keys)); }
    QString textOf(const QString &name)
    {
        const QQuickItem *item = ui->find(name);
        return item ? item->property("text").toString().trimmed() : QString();
    }
    // The focused item is the inner text editor, not the named item, so the check is for an editor
    // somewhere inside that item.
    bool hasFocusIn(const QString &name)
    {
        const QQuickItem *item = ui->find(name), *focused = ui->window->activeFocusItem();
        return item && focused && focused->inherits("QQuickTextEdit") && item->isAncestorOf(focused);
    }
    void enterChatMode()
    {
        ui->press("mode Chat");
        QTRY_VERIFY(hasFocusIn("chatModePage"));
    }
    // Waits for the working sign and no longer, so that the caller decides when and whether the
    // reply comes.
    void ask(const QByteArray &question)
    {
        ui->type(question);
        key("Return");
        QTRY_VERIFY(ui->find("sideChatWorking"));
    }
    void openSideChatTab()
    {
        key("Ctrl+T");
        QVERIFY(ui->paneSlidesIn());
        ui->press("sideChatTile");
        QTRY_VERIFY(hasFocusIn("tabSideChat"));
    }
    // Puts finished conversations straight into the library, without a session or model. "Owls"
    // gets the reply "Of Owls", and its row is called "conversation Owls".
    void store(const QStringList &questions)
    {
        for (const QString &question : questions) {
            test->library.changeOutsideChats().conversations.append(
                {.lines = {{.user = true, .text = question}, {.text = "Of " + question}}});
        }
    }

private slots:
    void init()
    {
        test = std::make_unique<TestWorkspace>();
        // The library is loaded before the window is built on it.
        QVERIFY(resultOf(test->library.load()));
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
    }

    void cleanup()
    {
        ui.reset();
        test.reset();
    }

    // The question is shown exactly as typed, with its tags and asterisks, while the reply is read
    // as Markdown. The code fence in the reply has no end, so its marks and the underscores of
    // __owl__ must remain as text.
    void aFirstExchangeReplacesTheGreetingAndJoinsTheList()
    {
        enterChatMode();
        QVERIFY(ui->find("chatGreeting"));
        QCOMPARE(textOf("noConversations"), "Your chats will show up here");
        ask("<b>Owls</b> **too**");
        // Checked without waiting: from the moment of asking, the greeting is gone and the model
        // can't be changed.
        QVERIFY(!ui->find("chatGreeting") && !ui->find("modelButton")->isEnabled());
        QCOMPARE(textOf("sideChatQuestion"), "<b>Owls</b> **too**");

        model().say("They are **birds**.\n```\n__owl__");
        QTRY_COMPARE(textOf("sideChatReply").simplified(), "They are birds. ``` __owl__");
        QTRY_VERIFY(!ui->find("sideChatWorking"));
        QTRY_VERIFY(ui->find("conversation <b>Owls</b> **too**"));

        ui->press("plusButton");
        ui->press("newConversation");
        QTRY_VERIFY(ui->find("chatGreeting") && hasFocusIn("chatModePage"));
    }

    void comingBackBuildsOnlyTheRowsInSight()
    {
        // One reply of 10,000 lines, far more than fits in the window.
        const Conversation owls{.lines = {Line{.text = QString("An owl.\n").repeated(10'000)}}};
        test->library.changeOutsideChats().conversations = {owls};
        enterChatMode();
        chat().open(owls.id);
        ui->press("mode Code");
        // At once, because rows that are out of sight go with the next frame.
        test->workspace.window()->setMode(WindowState::Mode::chat);
        // The children of the list's content item are the rows that exist, whether in sight or
        // not, so their number shows how much was built.
        const auto *rows = ui->find("transcript")->property("contentItem").value<QQuickItem *>();
        QCOMPARE_LT(rows->childItems().size(), 10);
    }

    // Ctrl+K first moves the focus into the search field. After the settings close, the composer
    // must get it, not the field that had it last.
    void theSettingsGiveTheKeyboardToTheComposer()
    {
        enterChatMode();
        key("Ctrl+K");
        key("Ctrl+,");
        ui->press("backToApp");
        QTRY_VERIFY(hasFocusIn("chatModePage"));
    }

    void aStoppedQuestionIsBackInTheComposer_data()
    {
        QTest::addColumn<QByteArray>("keys");
        QTest::newRow("Escape") << QByteArray("Escape");
        QTest::newRow("the command") << QByteArray("Ctrl+.");
        // Empty keys stand for a press of the main button, which stops a question while one is
        // pending.
        QTest::newRow("the button") << QByteArray();
    }
    void aStoppedQuestionIsBackInTheComposer()
    {
        QFETCH(QByteArray, keys);
        store({"Owls"});
        enterChatMode();
        ui->press("conversation Owls");
        ask("And bats?");
        // Other conversations can't be opened while a reply is pending, nor can this one be opened
        // anew.
        QVERIFY(!ui->find("conversation Owls")->isEnabled());
        if (keys.isEmpty())
            ui->press("mainButton");
        else
            key(keys);
        // The text is back at once. The transcript then shrinks from the stored two lines plus the
        // new question to two again, and a stop must not look like a failure.
        QCOMPARE(textOf("message"), "And bats?");
        QTRY_COMPARE(ui->find("transcript")->property("count"), 2);
        QTRY_VERIFY(!ui->find("sideChatWorking") && !ui->find("sideChatFailure"));
    }

    void theListIsSearchedAndAsksBeforeItDeletes()
    {
        store({"Owls", "Bats"});
        enterChatMode();
        // With the sidebar closed, Ctrl+K has to open it before there is a field to type in.
        test->workspace.window()->setSidebar(false);
        key("Ctrl+K");
        // "OF BA" occurs in the reply "Of Bats" and not in the title "Bats", so the search must
        // cover replies and ignore case.
        ui->type("OF BA");
        QTRY_VERIFY(ui->find("conversation Bats") && !ui->find("conversation Owls"));
        ui->type("x");
        QTRY_COMPARE(textOf("noConversations"), "No matching chats");
        key("Escape");
        QTRY_VERIFY(ui->find("conversation Owls") && !ui->find("conversationSearch") && hasFocusIn("chatModePage"));

        key("Ctrl+K");
        // The list keeps the stored order, so the first Down reaches Owls and the second Bats.
        key("Down");
        key("Down");
        key("Return");
        QTRY_COMPARE(textOf("sideChatReply"), "Of Bats");
        // Cancel comes first. The count of 2 at the start of the second round proves that
        // cancelling deleted nothing.
        for (const QString answer : {"alertCancel", "alertConfirm"}) {
            QCOMPARE(test->library.content().conversations.size(), 2);
            const QQuickItem *row = ui->find("conversation Bats");
            // A click before the sidebar has fully faded in might miss the row.
            QTRY_COMPARE(ui->find("sidebar")->opacity(), 1);
            QTest::mouseClick(ui->window, Qt::RightButton, {}, row->mapToScene({40, 10}).toPoint());
            ui->press("deleteConversation");
            ui->press(answer);
            QTRY_VERIFY(!ui->isPopupOpen());
        }
        // The deleted conversation was the open one, so the page goes back to the greeting.
        QTRY_VERIFY(ui->find("chatGreeting") && !ui->find("conversation Bats") && ui->find("conversation Owls"));
    }

    void aLongListShowsWhatComesToItsTop()
    {
        for (int number = 0; number < 100; ++number)
            store({QString("Owl %1").arg(number)});
        enterChatMode();
        // Drawing a frame makes the list lay out its rows, without which the position could be out
        // of date. A row at y = 0 is the first one in sight.
        const auto isOnTop = [this](const QString &title) {
            ui->window->grabWindow();
            const QQuickItem *row = ui->find("conversation " + title);
            return row && row->mapToItem(ui->find("conversations"), {0, 0}).y() == 0;
        };
        ask("Bats");
        model().say("No birds.");
        QTRY_VERIFY(isOnTop("Bats"));

        // The list is far down when the search begins. Neither "Bats" nor "No birds." has a "w",
        // so Owl 0 becomes the first match and must be in view without more scrolling; clearing
        // the field brings Bats back to the top.
        ui->scroll("conversations", 20);
        key("Ctrl+K");
        ui->type("w");
        QTRY_VERIFY(isOnTop("Owl 0"));
        key("Backspace");
        QTRY_VERIFY(isOnTop("Bats"));

        // The search field goes out of sight with the focus.
        key("Ctrl+Alt+S");
        QTRY_VERIFY(hasFocusIn("chatModePage"));
    }

    void aLongConversationOpensAtItsEndAndReturnsThereForAQuestion()
    {
        Conversation conversation;
        // Even numbers are questions and odd ones replies, so the conversation is listed under its
        // first question, "0".
        for (int index = 0; index < 400; ++index)
            conversation.lines.append({.user = index % 2 == 0, .text = QString::number(index)});
        test->library.changeOutsideChats().conversations = {conversation};
        enterChatMode();
        ui->press("conversation 0");
        const auto *position = qobject_cast<ReadingPosition *>(ui->find("readingPosition"));
        QTRY_VERIFY(position->shareAbove() > 0.9 && hasFocusIn("chatModePage"));
        // The focus stays in the composer, yet PgUp has to move the transcript.
        key("PgUp");
        QTRY_VERIFY(position->isAway());
        ask("400");
        model().say(QString("A line\n").repeated(200));
        QTRY_VERIFY(!chat().isPending());
        // The reply adds 200 lines, and the reading position takes them into account once a frame
        // has been laid out.
        ui->window->grabWindow();
        QVERIFY(!position->isAway());
    }

    void aTabAsksWithItsOwnComposer()
    {
        openSideChatTab();
        SideChatSession &session = *test->workspace.pane()->tab()->sideChat();
        QVERIFY(ui->find("sideChatIntroduction") && !ui->find("sideChatButton")->isEnabled());
        ui->type("Owls");
        // Ctrl+Return breaks the line where Return would send, so the question becomes "Owls" and
        // "Bats" on two lines.
        key("Ctrl+Return");
        ask("Bats");
        QVERIFY(!ui->find("sideChatEditor")->isEnabled());
        // Stopping returns the whole question to the draft. The editor was disabled meanwhile and
        // so lost the focus, which it must get back.
        key("Escape");
        QCOMPARE(session.draft(), "Owls\nBats");

        QTRY_VERIFY(hasFocusIn("tabSideChat"));
        ui->press("sideChatButton");
        model().say("Both fly.");
        QTRY_COMPARE(textOf("sideChatReply"), "Both fly.");
        QTRY_VERIFY(hasFocusIn("tabSideChat"));
    }

    void aReplyLeavesTheKeyboardWhereTheUserWrites()
    {
        openSideChatTab();
        ask("Owls?");
        // The user moves on to the main composer while the reply is pending; its arrival must not
        // pull the focus back to the tab.
        test->composer.requestFocus();
        QTRY_VERIFY(hasFocusIn("composerColumn"));
        model().say("Birds.");
        QTRY_VERIFY(ui->find("sideChatReply"));
        // An editor takes the focus from a timer.
        resultOf(delay(std::chrono::milliseconds(1)));
        QVERIFY(hasFocusIn("composerColumn"));
    }

    void onlyAVerifiedReplyIsShown()
    {
        // The window from init() shows the other workspace, so it goes before a new one is built.
        ui.reset();
        LocalServices local;
        TestServices &others = test->services;
        Near near(others.backend, others.tokens);
        Workspace workspace(others.forWorkspace(near));
        QVERIFY(resultOf(workspace.library()->load()));
        workspace.library()->changeOutsideChats().account = Account{.token = local.token(), .plan = "free"};
        ui = std::make_unique<WindowOver>(workspace);
        // ui outlives this method, but the workspace doesn't. As the last of these locals the
        // guard runs first, so the window is closed before its workspace is destroyed, also when a
        // check fails and returns early.
        const auto closeWindow = qScopeGuard([this] { ui.reset(); });
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
        enterChatMode();

        local.spoil("signature");
        ask("Owls?");
        QTRY_VERIFY_WITH_TIMEOUT(ui->find("sideChatFailure"), 60'000);
        QVERIFY(textOf("sideChatFailure").endsWith("reply signature. The reply was discarded."));
        QCOMPARE(textOf("message"), "Owls?");
        // A discarded reply leaves no trace: it isn't shown, and the question isn't stored as a
        // conversation either.
        QVERIFY(!ui->find("sideChatReply") && workspace.library()->content().conversations.isEmpty());

        local.spoil("");
        workspace.sideChats()->chatSession()->select(ChatModel::uncensored, true);
        // The failed question is still in the composer, so Return alone sends it again, now to the
        // model just selected.
        key("Return");
        QTRY_VERIFY_WITH_TIMEOUT(textOf("sideChatReply").startsWith("I am the practice model"), 60'000);
    }
};

QTEST_MAIN(SideChatViewsTest)
#include "SideChatViewsTest.moc"
