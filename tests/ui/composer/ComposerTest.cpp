#include "tests/engine/agent/ScriptedRequests.h"
#include "tests/TestWorkspace.h"
#include "tests/WindowOver.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/chats/Chats.h"

#include <QClipboard>
#include <QInputMethodEvent>

static const QByteArray goesOn = "[{'wait': 60000}]";
static const QByteArray asks = "[" + ScriptedRequests::command("a", "ls") + "{'wait': 60000}]";

class ComposerTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<TestWorkspace> test;
    std::unique_ptr<WindowOver> ui;

    QQuickItem *editor() { return ui->find("message"); }
    QString text() { return editor()->property("text").toString(); }
    int caret() { return editor()->property("cursorPosition").toInt(); }
    Chats &chats() { return *test->workspace.chats(); }
    void key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(ui->window, key, modifiers); }

    void repeatKey(Qt::Key key)
    {
        QKeyEvent repeat(QEvent::KeyPress, key, {}, {}, true);
        QCoreApplication::sendEvent(ui->window, &repeat);
    }

    void press(const QString &name) { ui->press(name); }
    void doubleClick(const QString &name)
    {
        QTRY_VERIFY2(ui->find(name), qPrintable(name));
        ui->window->grabWindow();
        const QQuickItem *item = ui->find(name);
        QTest::mouseDClick(ui->window, Qt::LeftButton, {}, item->mapToScene(item->boundingRect().center()).toPoint());
    }

    QUuid addChat()
    {
        const ThreadInfo chat{.folder = test->workspace.project()->folder()};
        test->library.change().threads.append(chat);
        return chat.id;
    }

    void startTurn(const QByteArray &steps)
    {
        test->send(steps);
        QTRY_VERIFY_WITH_TIMEOUT(test->turn.agent(), 20'000);
    }

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
    }

    void init()
    {
        test = std::make_unique<TestWorkspace>();
        test->library.loadSoon();
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
        QTRY_VERIFY(test->library.isOpen() && editor()->hasActiveFocus());
    }

    void cleanup()
    {
        ui.reset();
        test.reset();
    }

    void sendsOrBreaksTheLine_data()
    {
        QTest::addColumn<Qt::Key>("pressed");
        QTest::addColumn<Qt::KeyboardModifier>("modifier");
        QTest::addColumn<QString>("left");
        QTest::newRow("Return") << Qt::Key_Return << Qt::NoModifier << "";
        QTest::newRow("Enter") << Qt::Key_Enter << Qt::KeypadModifier << "";
        QTest::newRow("Ctrl+Return") << Qt::Key_Return << Qt::ControlModifier << "";
        QTest::newRow("Shift+Return") << Qt::Key_Return << Qt::ShiftModifier << "hell\n";
        QTest::newRow("Alt+Enter") << Qt::Key_Enter << Qt::AltModifier << "hell\n";
    }
    void sendsOrBreaksTheLine()
    {
        QFETCH(Qt::Key, pressed);
        QFETCH(Qt::KeyboardModifier, modifier);
        QFETCH(QString, left);
        ui->type("hello");
        key(Qt::Key_Left, Qt::ShiftModifier);
        key(pressed, modifier);
        QCOMPARE(text(), left);
        QCOMPARE(test->composer.draft(), left);
        QCOMPARE(test->turn.isRunning(), left.isEmpty());
    }

    void sendsNothingWhileReturnIsHeldOrAnInputMethodComposes()
    {
        ui->type("hello");
        repeatKey(Qt::Key_Return);
        QCOMPARE(text(), "hello");

        QInputMethodEvent composing("に", {});
        QCoreApplication::sendEvent(editor(), &composing);
        key(Qt::Key_Return);
        QVERIFY(!test->library.currentChat());
    }

    void aClickTakesWhatAnInputMethodComposes()
    {
        ui->type("Go ");
        QInputMethodEvent composing("글", {});
        QCoreApplication::sendEvent(editor(), &composing);
        // An input method commits as the focus goes.
        connect(editor(), &QQuickItem::activeFocusChanged, this, [this](bool hasFocus) {
            QInputMethodEvent commit;
            commit.setCommitString(hasFocus ? "" : "글");
            QCoreApplication::sendEvent(editor(), &commit);
        });
        press("mainButton");
        QTRY_VERIFY(test->library.currentChat());
        QCOMPARE(test->library.currentChat()->lines.first().text, "Go 글");
        QCOMPARE(text(), "");
        QVERIFY(editor()->hasActiveFocus());
    }

    void keepsTextAndSelectionOfEachChat()
    {
        const QUuid first = addChat(), second = addChat();
        chats().select(first);
        ui->type("one two");
        key(Qt::Key_Left);
        key(Qt::Key_Left, Qt::ShiftModifier);
        key(Qt::Key_Left, Qt::ShiftModifier);
        chats().select(second);
        ui->type("other");
        chats().select(first);
        QCOMPARE(text(), "one two");
        QCOMPARE(editor()->property("selectedText"), "tw");
        QCOMPARE(caret(), 4);

        // Its selection lies beyond the end now.
        test->library.changeChat(second)->pendingDraft = "odd";
        chats().select(second);
        QCOMPARE(caret(), 3);
    }

    void undoesOnlyWhatWasTypedHere()
    {
        const QUuid first = addChat(), second = addChat();
        chats().select(first);
        ui->type("secret");
        key(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(test->composer.draft(), "");

        // Both drafts are empty, so the text doesn't change with the chat.
        ui->type("secret");
        key(Qt::Key_A, Qt::ControlModifier);
        key(Qt::Key_Delete);
        chats().select(second);
        key(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(text(), "");

        ui->type("mine");
        test->composer.prefill("> quoted");
        key(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(text(), "> quoted");
        QCOMPARE(caret(), 8);
    }

    void undoesAndRedoesWordByWord()
    {
        ui->type("one two");
        QInputMethodEvent composed;
        composed.setCommitString("é ");
        QCoreApplication::sendEvent(editor(), &composed);
        QGuiApplication::clipboard()->setText("pasted in");
        key(Qt::Key_V, Qt::ControlModifier);
        ui->type("to three");
        const QStringList steps{
            "", "one ", "one two", "one twoé ", "one twoé pasted into ", "one twoé pasted into three"};
        for (qsizetype step = steps.size() - 1; step >= 0; --step) {
            QCOMPARE(text(), steps[step]);
            key(Qt::Key_Z, Qt::ControlModifier);
        }
        for (const QString &step : steps) {
            QCOMPARE(text(), step);
            key(Qt::Key_Z, Qt::ControlModifier | Qt::ShiftModifier);
        }
    }

    void growsWithItsTextAndLeavesRoomForACard()
    {
        const QQuickItem *frame = ui->find("messageFrame");
        const double line = editor()->property("contentHeight").toDouble();
        QCOMPARE(frame->height(), 2 * line);
        for (int i = 0; i < 3; ++i)
            key(Qt::Key_Return, Qt::ShiftModifier);
        QCOMPARE(frame->height(), 4 * line);
        QCOMPARE(frame->property("contentY"), 0);

        startTurn(asks);
        test->composer.setDraft(QString("line\n").repeated(29));
        QVERIFY(!test->request().isNull());
        QCOMPARE(frame->height(), 4 * line);
        QCOMPARE(frame->property("contentY"), 26 * line);
        test->turn.stop();
        QCOMPARE(frame->height(), 10 * line);
        QCOMPARE(frame->property("contentY"), 20 * line);
    }

    void sendsAndStopsWithTheMainButton()
    {
        QVERIFY(!ui->find("mainButton")->isEnabled());
        QCOMPARE(editor()->property("placeholderText"), "Do anything");
        ui->type(R"([{"wait": 60000}])");
        doubleClick("mainButton");
        QTRY_COMPARE(editor()->property("placeholderText"), "Steer Brindlark");
        QVERIFY(!ui->find("modelButton")->isEnabled());
        press("mainButton");
        QVERIFY(!test->turn.isRunning());
        QCOMPARE(editor()->property("placeholderText"), "Work with Brindlark");
    }

    void asksOnceForTheAge()
    {
        const QString uncensored = "DeepSeek V4.1 Flash 1214 Abliterated";
        press("modelButton");
        doubleClick(uncensored);
        press("Cancel");
        QVERIFY(!test->workspace.preferences()->confirmedAdult());
        QCOMPARE(test->composer.codeModel(), ChatModel::privateAI);

        press(uncensored);
        press("I’m 18 or older");
        QCOMPARE(test->composer.codeModel(), ChatModel::uncensored);
        for (const QString &model : {QString("DeepSeek V4.1 Flash 1214"), uncensored}) {
            press("modelButton");
            press(model);
            QVERIFY(!ui->find("modelMenu"));
        }
        QCOMPARE(test->composer.codeModel(), ChatModel::uncensored);
    }

    void choosesAnEffortByKeysAndWritesOn()
    {
        ui->find("modelButton")->forceActiveFocus(Qt::TabFocusReason);
        for (const Qt::Key pressed : {Qt::Key_Space, Qt::Key_Up, Qt::Key_Return, Qt::Key_Up, Qt::Key_Return})
            key(pressed);
        QCOMPARE(test->composer.effort(), Effort::xhigh);
        QTRY_VERIFY(editor()->hasActiveFocus());

        press("modelButton");
        QVERIFY(ui->find("DeepSeek V4.1 Flash 1214"));
        chats().select(addChat());
        QVERIFY(!ui->find("modelMenu"));
    }

    void fitsIntoANarrowColumn_data()
    {
        QTest::addColumn<QString>("tool");
        QTest::newRow("with the approval mode") << "accessPicker";
        QTest::newRow("with a folder to reconnect") << "reconnect";
    }
    void fitsIntoANarrowColumn()
    {
        QFETCH(QString, tool);
        if (tool == "reconnect")
            test->workspace.project()->disconnect();
        test->composer.selectCodeModel(ChatModel::uncensored, true);
        const auto area =
            ui->show("Rectangle { id: area; x: 500; width: 323; height: 600; required property var shown\n"
                     "ComposerColumn { x: 18; width: 287; anchors.bottom: parent.bottom\n"
                     "workspace: area.shown; area: area } }",
                {{"shown", QVariant::fromValue(&test->workspace)}});
        ui->window->grabWindow();
        double right = 0;
        for (const QString &name : QStringList{"plusButton", tool, "modelButton", "mainButton"}) {
            const QQuickItem *button = area->findChild<QQuickItem *>(name);
            const QRectF place = button->mapRectToItem(area.get(), button->boundingRect());
            QVERIFY2(place.left() > right && place.width() >= 28 && place.right() < 305, qPrintable(name));
            right = place.right();
        }
        QMetaObject::invokeMethod(area->findChild<QQuickItem *>("modelButton"), "clicked");
        const QQuickItem *menu = ui->find("modelMenu")->parentItem();
        QCOMPARE(menu->mapToItem(area.get(), {0, 0}).x(), 8);
        QCOMPARE(menu->width(), 307);
    }

    void beginsAChatInAnotherProject()
    {
        const TestFolder other;
        test->library.change().threads.append({.folder = QUrl::fromLocalFile(other.path())});
        press("plusButton");
        press("newChatInProject");
        press("newChatIn " + QDir(other.path()).dirName());
        QCOMPARE(test->workspace.project()->path(), other.path());
        QVERIFY(!test->library.currentChat());
        QTRY_VERIFY(editor()->hasActiveFocus());
    }

    void closesTheProjectPickerWithItsChatAndWritesOn()
    {
        ui->find("barPicker")->forceActiveFocus(Qt::TabFocusReason);
        key(Qt::Key_Space);
        QVERIFY(ui->find("projectQuery"));
        key(Qt::Key_Escape);
        QTRY_VERIFY(editor()->hasActiveFocus());

        press("barPicker");
        chats().startChat();
        QVERIFY(!ui->find("projectQuery"));
        chats().select(addChat());
        QTRY_VERIFY(!ui->find("barPicker"));
    }

    void choosesAModeByKeys()
    {
        chats().startChat();
        press("accessPicker");
        // Without a project there is no full access, and so the second step leads nowhere.
        for (const Qt::Key pressed : {Qt::Key_Return, Qt::Key_Down, Qt::Key_Down, Qt::Key_Return})
            key(pressed);
        QCOMPARE(test->approvals.access(), Access::automatic);
        QCOMPARE(ui->find("accessPicker")->property("tip"), "Approve for me");
        QTRY_VERIFY(editor()->hasActiveFocus());
    }

    void asksBeforeFullAccessAndForOneChatOnly()
    {
        const auto ask = [this] {
            press("accessPicker");
            press("Full access");
            QTRY_VERIFY(ui->find("alertConfirm"));
            key(Qt::Key_Return);
            QCOMPARE(test->approvals.access(), Access::ask);
        };
        ask();
        const QUuid former = test->workspace.project()->accessContext();
        chats().select(addChat());
        QTRY_VERIFY(!ui->find("alertConfirm"));
        test->workspace.approvals()->mode()->grantFull(former);
        QCOMPARE(test->approvals.access(), Access::ask);

        ask();
        press("alertConfirm");
        QCOMPARE(test->approvals.access(), Access::full);
        QTRY_VERIFY(editor()->hasActiveFocus());
    }

    void revokesAllowedCommands()
    {
        startTurn(asks);
        test->workspace.approvals()->decisions()->allowCommands(test->request(), UserDecisions::CommandScope::command);
        QTRY_COMPARE(ui->find("accessPicker")->property("tip"), "1 command allowed");
        press("accessPicker");
        press("revokeAll");
        QTRY_COMPARE(ui->find("accessPicker")->property("tip"), "Ask for approval");
        QVERIFY(!ui->find("accessPanel"));
    }

    void closesOnlyTheTopmostThingOnEscape()
    {
        startTurn(goesOn);
        press("accessPicker");
        press("accessHelp");
        key(Qt::Key_Escape);
        QVERIFY(ui->find("Approve for me"));
        key(Qt::Key_Escape);
        QVERIFY(!ui->find("accessPanel"));
        repeatKey(Qt::Key_Escape);
        QVERIFY(test->turn.isRunning());
        key(Qt::Key_Escape);
        QVERIFY(!test->turn.isRunning());
    }
};

QTEST_MAIN(ComposerTest)
#include "ComposerTest.moc"
