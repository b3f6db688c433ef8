/*
 * Tests the frame around the chats: history, menus, shortcuts, sidebar, focus, alerts and notices.
 * For each test init() loads a library with two chats, Owls and Bats, in one project, selects Owls
 * and opens the window over that workspace. The tests then work the window by keys and mouse or
 * change the workspace directly, and look at the other side. The state of the workspace is mostly
 * compared at once, while what the window draws from it may follow later and is waited for with
 * the QTRY macros.
 */
#include "tests/resultOf.h"
#include "tests/TestWorkspace.h"
#include "tests/WindowOver.h"
#include "workspace/chats/Chats.h"
#include "workspace/projects/Projects.h"
#include "workspace/tabs/RightPane.h"

#include <QAccessible>
#include <QClipboard>

class ShellTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<TestWorkspace> test;
    std::unique_ptr<WindowOver> ui;
    QUuid owls, bats;

    WindowState &shown() { return *test->workspace.window(); }
    Chats &chats() { return *test->workspace.chats(); }
    Preferences &preferences() { return *test->workspace.preferences(); }
    QUuid current() const { return test->library.content().current; }
    QString title() { return ui->find("titleMenu")->property("title").toString(); }
    double sidebarWidth() { return ui->find("sidebar")->width(); }
    // A point on the divider in window coordinates. It is worked out anew on each call and so
    // follows the divider as the sidebar changes its width.
    QPoint divider() { return ui->find("sidebarDivider")->mapToScene({4, 300}).toPoint(); }
    void key(const char *keys) { QTest::keySequence(ui->window, QKeySequence(keys)); }

    // Searches the whole tree below the element, children first, for an exact name. It sees what a
    // screen reader could reach, whatever is painted.
    static bool offers(const QAccessibleInterface *element, const QString &name)
    {
        for (int index = 0; index < element->childCount(); ++index) {
            if (offers(element->child(index), name))
                return true;
        }
        return element->text(QAccessible::Name) == name;
    }

    // The scripted answer only waits, so the turn goes on until the test stops it or ends.
    void startTurn()
    {
        test->send("[{'wait': 60000}]");
        QTRY_VERIFY(test->turn.isRunning());
    }

private slots:
    void init()
    {
        test = std::make_unique<TestWorkspace>();
        QVERIFY(resultOf(test->library.load()));
        const QUrl folder = QUrl::fromLocalFile(test->project.path());
        test->library.change().threads = {{.folder = folder, .name = "Owls"}, {.folder = folder, .name = "Bats"}};
        // The chats get their ids when they are made, so these are read back for the tests.
        owls = test->library.content().threads[0].id;
        bats = test->library.content().threads[1].id;
        // Selected before the window exists and, with false, without leaving a step in the
        // history: the first test expects Back to be disabled at the start.
        chats().select(owls, false);
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
    }

    void cleanup()
    {
        // The window goes first because it shows the workspace that test owns.
        ui.reset();
        test.reset();
    }

    void keysAndButtonsTravelTheHistory()
    {
        QVERIFY(!ui->find("back")->isEnabled());
        // The history becomes Owls, Bats, new chat. The keys then go back to Bats and Owls and
        // forward to Bats, and the button returns to Owls.
        chats().select(bats);
        key("Ctrl+N");
        QTRY_COMPARE(title(), "New chat");
        key("Ctrl+[");
        QCOMPARE(current(), bats);
        key("Alt+Left");
        QTRY_COMPARE(title(), "Owls");
        key("Alt+Right");
        QCOMPARE(current(), bats);
        ui->press("back");
        QCOMPARE(current(), owls);

        // Bats still lies ahead of Owls here. Showing the automations starts a new branch and
        // drops it, so going forward stays on the page, and going back leads to Owls.
        shown().showAutomations(true);
        key("Ctrl+]");
        QVERIFY(shown().showingAutomations());
        ui->press("back");
        QVERIFY(!shown().showingAutomations());
        QCOMPARE(current(), owls);
    }

    void theMenuRunsTheSameCommandsAsTheKeys()
    {
        ui->press("windowMenu");
        QVERIFY(!ui->find("Stop generation")->isEnabled());
        QCOMPARE(ui->find("Open folder…")->property("shortcut"), "Ctrl+O");
        ui->press("Open folder…");
        QVERIFY(test->services.dialogs.isOpen());
        // Closes the dialog without a choice. It has to be closed, or the next check could not
        // tell that Ctrl+O did nothing.
        test->services.dialogs.answer({});

        // Folders belong to the code mode. In the chat mode the shortcut, the menu entry and the
        // Back button must all be gone together.
        shown().setMode(WindowState::Mode::chat);
        key("Ctrl+O");
        QVERIFY(!test->services.dialogs.isOpen());
        ui->press("windowMenu");
        QVERIFY(ui->find("New chat") && !ui->find("Open folder…") && !ui->find("back"));
    }

    void underALayerOnlyStopAndTheFrameWork()
    {
        startTurn();
        key("Ctrl+Shift+N");
        QVERIFY(shown().creatingProject());
        // These would start a chat, hide the sidebar and close the window. With the sheet open
        // they must have no effect, nor may a click on the button beneath it.
        for (const char *waiting : {"Ctrl+N", "Ctrl+Alt+S", "Ctrl+W"})
            key(waiting);
        ui->press("sidebarToggle");
        QVERIFY(current() == owls && shown().sidebar() && ui->window->isVisible() && shown().creatingProject());
        // Stopping a turn has to work at any time, and so does closing the window by its own
        // button, even though Ctrl+W was held back.
        key("Ctrl+.");
        QVERIFY(!test->turn.isRunning());
        ui->press("closeWindow");
        QVERIFY(!ui->window->isVisible());
    }

    void aScreenReaderFindsNothingUnderASheet()
    {
        const QAccessibleInterface *window = QAccessible::queryAccessibleInterface(ui->window);
        QVERIFY(offers(window, "Hide sidebar") && offers(window, "Work with Brindlark"));
        shown().setCreatingProject(true);
        QVERIFY(offers(window, "Project name") && offers(window, "Close window"));
        // What lies under the sheet has to leave the tree altogether, as a reader could otherwise
        // walk to controls that do not react. The buttons of the window's frame stay.
        QVERIFY(!offers(window, "Hide sidebar") && !offers(window, "Work with Brindlark"));
        key("Escape");
        QVERIFY(offers(window, "Work with Brindlark"));
    }

    void whileTheLibraryLoadsTheWindowCanOnlyBeClosed()
    {
        // init() has already opened a loaded library, so that one is taken down to begin again
        // with a library that is not loaded.
        cleanup();
        test = std::make_unique<TestWorkspace>();
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
        // Asked for while the field is still disabled. The request must be kept until the library
        // is open, which the last line waits for.
        test->composer.requestFocus();
        test->library.loadSoon();
        // No events are processed here, or the library would open.
        QVERIFY(test->library.isLoading() && !ui->find("message")->isEnabled());
        QStringList usable;
        for (const QObject *object : ui->window->findChildren<QObject *>()) {
            // Collects the keys of each shortcut that is enabled at this moment, so a new one that
            // forgets to wait for the library makes the test fail. The class is compared by name,
            // since Qt has no public header for it.
            if (object->inherits("QQuickShortcut") && object->property("enabled").toBool())
                usable += object->property("sequences").toStringList();
        }
        // The order in which the objects are found says nothing, so the keys are sorted before
        // they are compared.
        usable.sort();
        QCOMPARE(usable, QStringList({"Ctrl+Q", "Ctrl+W"}));
        QTRY_VERIFY(ui->find("message")->hasActiveFocus());
    }

    void theSidebarFitsTheWindowAndKeepsItsStoredWidth_data()
    {
        QTest::addColumn<double>("stored");
        QTest::addColumn<bool>("hasPane");
        QTest::addColumn<double>("width");
        // The widths hold for the smallest window: at most 409, or 245 once the pane takes its
        // share, and at least 220. A width between pixels is rounded, 240.5 to 241.
        QTest::newRow("too wide") << 500.0 << false << 409.0;
        QTest::newRow("too wide for the pane") << 300.0 << true << 245.0;
        QTest::newRow("too narrow") << 100.0 << false << 220.0;
        QTest::newRow("between pixels") << 240.5 << true << 241.0;
    }
    void theSidebarFitsTheWindowAndKeepsItsStoredWidth()
    {
        QFETCH(double, stored);
        QFETCH(bool, hasPane);
        QFETCH(double, width);
        ui->window->resize(ui->window->minimumSize());
        preferences().setSidebarWidth(stored);
        if (hasPane)
            test->workspace.pane()->openBrowser();
        QTRY_COMPARE(sidebarWidth(), width);
        // A click that moves nothing must not store the fitted width. With 500 stored and 409
        // shown, 500 has to remain, so that a larger window can use it again.
        QTest::mouseClick(ui->window, Qt::LeftButton, {}, divider());
        QCOMPARE(preferences().sidebarWidth(), stored);
    }

    void aDragOfTheDividerIsStoredWhenItEnds()
    {
        const QPoint start = divider();
        QTest::mousePress(ui->window, Qt::LeftButton, {}, start);
        // Goes too far first and then back to 60. The width must follow from the distance to the
        // start, 240 + 60 = 300, and not from the limit that was hit on the way.
        for (const int distance : {400, 60})
            QTest::mouseMove(ui->window, start + QPoint(distance, 0));
        QCOMPARE(sidebarWidth(), 300);
        // During the drag only the shown width changes; the stored one waits for the release.
        QCOMPARE(preferences().sidebarWidth(), 240);
        QTest::mouseRelease(ui->window, Qt::LeftButton, {}, divider());
        QCOMPARE(preferences().sidebarWidth(), 300);

        QTest::mousePress(ui->window, Qt::LeftButton, {}, divider());
        QTest::mouseMove(ui->window, start);
        // Hides the sidebar in the middle of a second drag that has come back to 240. That drag is
        // dropped, so the divider reappears at 300, which is 60 to the right of the start.
        key("Ctrl+Alt+S");
        QTest::mouseRelease(ui->window, Qt::LeftButton, {}, start);
        QTRY_VERIFY(!ui->find("sidebar"));
        ui->press("sidebarToggle");
        QTRY_VERIFY(ui->find("sidebar"));
        QTRY_COMPARE(divider(), start + QPoint(60, 0));

        // A double click brings back the width of 240 that applied before any drag.
        QTest::mouseDClick(ui->window, Qt::LeftButton, {}, divider());
        QCOMPARE(preferences().sidebarWidth(), 240);
    }

    void whatIsHiddenTakesNoKeys()
    {
        ui->find("sidebarDivider")->forceActiveFocus();
        // The divider has the focus and disappears with the sidebar, so the message field has to
        // take over.
        key("Ctrl+Alt+S");
        QTRY_VERIFY(ui->find("message")->hasActiveFocus());
        ui->type("Hello");

        shown().setMode(WindowState::Mode::chat);
        // In the chat mode the field with "Hello" is hidden. Had it kept the focus, the text would
        // have been added to it and Return would have sent it. The final draft "Hello!" shows that
        // neither happened.
        ui->type(" owls");
        key("Return");
        shown().setMode(WindowState::Mode::code);
        QTRY_VERIFY(ui->find("message")->hasActiveFocus());
        ui->type("!");
        QCOMPARE(test->composer.draft(), "Hello!");
    }

    void theComposerTakesOverFromAButtonThatGoesWithTheFocus_data()
    {
        QTest::addColumn<QByteArray>("going");
        // Each text is QML that the button runs when clicked. The first hides its parent, the
        // second disables the button itself, and the third makes the loader around it destroy it.
        QTest::newRow("hidden") << QByteArray("parent.visible = false");
        QTest::newRow("disabled") << QByteArray("enabled = false");
        QTest::newRow("destroyed") << QByteArray("parent.active = false");
    }
    void theComposerTakesOverFromAButtonThatGoesWithTheFocus()
    {
        QFETCH(QByteArray, going);
        const auto place =
            ui->show("Lazy { sourceComponent: PushButton { objectName: 'going'; onClicked: " + going + " } }");
        // Waits until the field has taken the focus of the opening window. If that came later, it
        // could make the last check pass by itself.
        QTRY_VERIFY(ui->find("message")->hasActiveFocus());
        ui->find("going")->forceActiveFocus(Qt::TabFocusReason);
        key("Space");
        QTRY_VERIFY(ui->find("message")->hasActiveFocus());
    }

    void aChatIsRenamedOnlyBySave()
    {
        chats().startRename(bats);
        QCOMPARE(ui->find("alertField")->property("text"), "Bats");
        // The old name is selected when the alert opens, so typing replaces it. Escape must leave
        // the chat as Bats.
        ui->type("Moths");
        key("Escape");
        QCOMPARE(shown().alerts()->shown(), Alerts::Kind::none);
        QCOMPARE(test->library.chat(bats)->name, "Bats");

        chats().startRename(owls);
        ui->type("  ");
        // A name of blanks only is refused for the key as well as for the button, and the alert
        // stays open.
        key("Return");
        QVERIFY(!ui->find("alertConfirm")->isEnabled());
        ui->type("<b>x</b> & y");
        key("Return");
        // The two blanks typed before are trimmed away, and the title shows the tags as plain
        // characters instead of reading them as markup.
        QTRY_COMPARE(title(), "<b>x</b> & y");
        QCOMPARE(shown().alerts()->shown(), Alerts::Kind::none);
    }

    void aProjectIsRenamed()
    {
        ProjectList &projects = *test->workspace.projects()->list();
        // The project is addressed by its folder, and the alert starts from its current name.
        projects.startProjectRename(test->workspace.project()->folder());
        QCOMPARE(ui->find("alertField")->property("text"), projects.currentName());
        ui->type("Park");
        ui->press("alertConfirm");
        QCOMPARE(projects.currentName(), "Park");
    }

    void aChatIsDeletedByTheButtonAndNotDuringATurn()
    {
        chats().startDelete(bats);
        // Return must not confirm a deletion, unlike a renaming. Only the button does.
        key("Return");
        QVERIFY(test->library.chat(bats));
        // The turn runs in Owls, yet Bats cannot be deleted meanwhile. The open alert follows the
        // turn: its button is disabled while it runs and works again once it has stopped.
        startTurn();
        QVERIFY(!ui->find("alertConfirm")->isEnabled());
        test->turn.stop();
        ui->press("alertConfirm");
        QVERIFY(!test->library.chat(bats));
        QCOMPARE(current(), owls);
    }

    void theTitleMenuLeadsToTheFolder()
    {
        ui->press("titleMenu");
        ui->press("copyFolderPath");
        QCOMPARE(QGuiApplication::clipboard()->text(), test->project.path());

        const TestFolder other;
        ui->press("titleMenu");
        // Set while the menu is already open, so the entry has to react at once. The folder cannot
        // be changed as long as an import is pending.
        test->composer.setPendingImports({QUuid::createUuid()});
        QVERIFY(!ui->find("changeFolder")->isEnabled());
        test->composer.setPendingImports({});
        ui->press("changeFolder");
        test->services.dialogs.answer(other.path());
        QTRY_COMPARE(test->library.chat(owls)->folder.toLocalFile(), other.path());

        ui->press("titleMenu");
        ui->press("titleNewChat");
        QTRY_COMPARE(title(), "New chat");
        ui->press("titleMenu");
        // A new chat has no folder entries in its menu, neither for changing nor for copying.
        QVERIFY(ui->find("titleNewChat") && !ui->find("changeFolder") && !ui->find("copyFolderPath"));
    }

    void fromTheGeneralChatAButtonLeadsBackToTheTurn()
    {
        startTurn();
        // Moves away from the running turn twice, to another chat and to the other mode. One press
        // of the button must undo both.
        chats().select(bats);
        shown().setMode(WindowState::Mode::chat);
        QCOMPARE(ui->find("backToCode")->property("title"), "Running in Code");
        ui->press("backToCode");
        QCOMPARE(shown().mode(), WindowState::Mode::code);
        QCOMPARE(current(), owls);
    }

    void aLinkThatIsRefusedSaysSoForAMoment()
    {
        const auto view = ui->show("Item { Component.onCompleted: Desktop.openLink('file:///usr/bin/id') }");
        QTRY_VERIFY(ui->find("notice"));
        QCOMPARE(shown().notice(), "Only web links can be opened");
        QVERIFY(ui->find("notice")->property("warns").toBool());
        // A later notice takes the place of the first and must not inherit its warning look. It
        // then goes away without being dismissed, within the five seconds that QTRY waits by
        // default.
        shown().notify("Saved");
        QVERIFY(!ui->find("notice")->property("warns").toBool());
        QTRY_VERIFY(!ui->find("notice"));
    }
};

QTEST_MAIN(ShellTest)
#include "ShellTest.moc"
