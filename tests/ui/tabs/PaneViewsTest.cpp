/*
 * Plays a user in a real window and checks what the pane beside the chat then shows: its widths,
 * tabs, launcher and keys. Input goes in through ui, and results are read back from named items or
 * from the models behind test. Both are built anew for each test by init and taken down by
 * cleanup. Where a change takes time a test waits with the QTRY macros, and it uses QCOMPARE where
 * the result must be there at once.
 */
#include "tests/WindowOver.h"
#include "tests/workspace/tabs/PaneDesk.h"

#include <QSignalSpy>

class PaneViewsTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaneDesk> test;
    std::unique_ptr<WindowOver> ui;

    void key(const char *keys) { QTest::keySequence(ui->window, QKeySequence(keys)); }
    double chatWidth() { return ui->find("chatSide")->width(); }
    // In scene coordinates, which the mouse functions of QTest take. The point holds while the
    // layout stands still, so callers wait for the width first.
    QPoint middleOf(const QString &name)
    {
        const QQuickItem *item = ui->find(name);
        return item->mapToScene(item->boundingRect().center()).toPoint();
    }
    /// Without the sidebar, so that the chat and the pane share all of the width.
    void openPane(int width, double restingChatWidth)
    {
        test->workspace.window()->setSidebar(false);
        ui->window->resize(width, 700);
        test->pane.openBrowser();
        QTRY_VERIFY(!ui->find("sidebar"));
        QTRY_COMPARE(chatWidth(), restingChatWidth);
    }
    /// Tabs of files named "1", "2", and so on.
    void openFiles(int count)
    {
        // Counting from 1 puts tab n at index n - 1 of the pane's list. The last one opened ends
        // up selected.
        for (int number = 1; number <= count; ++number)
            test->openFile(QString::number(number));
    }
    // The strip gets a width of its own, apart from the window's, so that even 60 pixels can be
    // tried. The caller owns it and must keep the pointer for as long as it looks for tabs.
    std::unique_ptr<QQuickItem> showStrip(int width)
    {
        ui->find("chatSide")->parentItem()->setVisible(false);
        return ui->show(
            "TabStrip { y: 100; height: 46 }", {{"width", width}, {"pane", QVariant::fromValue(&test->pane)}});
    }
    QList<int> shownTabs()
    {
        QList<int> numbers;
        for (int number = 1; number <= 20; ++number) {
            if (ui->find("tab " + QString::number(number)))
                numbers.append(number);
        }
        return numbers;
    }

private slots:
    void init()
    {
        test = std::make_unique<PaneDesk>();
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
    }
    void cleanup()
    {
        // The window was built over test->workspace, so it has to go first.
        ui.reset();
        test.reset();
    }

    void theChatTakesItsShareOfTheWidth_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<double>("chat");
        QTest::addColumn<double>("toggled");
        // The chat rests between 323 and 460. The button takes a wider chat to 323, as with 366
        // and 460, and one that is already at 323 to 460.
        QTest::newRow("a quarter") << 1440 << 366. << 323.;
        QTest::newRow("the least, which the button widens") << 1000 << 323. << 460.;
        QTest::newRow("the most") << 2000 << 460. << 323.;
    }
    void theChatTakesItsShareOfTheWidth()
    {
        QFETCH(int, width);
        QFETCH(double, chat);
        QFETCH(double, toggled);
        openPane(width, chat);
        QCOMPARE(ui->find("composerColumn")->property("compactComposer").toBool(), chat < 460);
        ui->press("expandPane");
        QTRY_COMPARE(chatWidth(), toggled);
        ui->press("togglePane");
        QTRY_COMPARE(chatWidth(), width);
        QVERIFY(!ui->find("chatDivider") && !ui->find("expandPane"));
    }

    void theLineIsDraggedWithinItsLimitsAndReset()
    {
        openPane(1440, 366);
        // Taken once, as each distance counts from the point of the press and not from the last
        // move. From 366, 100 gives 466 and 34 gives 400, while -100 would give 266 and stops at
        // 323, and 1000 stops at 1049.
        const QPoint grip = middleOf("chatDivider");
        QTest::mousePress(ui->window, Qt::LeftButton, {}, grip);
        for (const auto &[distance, width] : {std::pair{100, 466}, {-100, 323}, {1000, 1049}, {34, 400}}) {
            QTest::mouseMove(ui->window, grip + QPoint(distance, 0));
            QTRY_COMPARE(chatWidth(), width);
        }
        QTest::mouseRelease(ui->window, Qt::LeftButton, {}, grip + QPoint(34, 0));

        ui->press("expandPane");
        QTRY_COMPARE(chatWidth(), 323);
        // One key press moves the line by 30, from 323 to 353, and the pane no longer counts as
        // expanded. Return gives back 366, the width that this window starts with.
        ui->find("chatDivider")->forceActiveFocus();
        key("Right");
        QCOMPARE(chatWidth(), 353);
        QVERIFY(!test->pane.expandedBrowser());
        key("Return");
        QCOMPARE(chatWidth(), 366);
    }

    void thePaneHasItsFinalWidthFromTheStartAndDoesNotSlideForAnotherChat()
    {
        test->pane.openBrowser();
        // Watches from before the chat has narrowed, so that a single change of the launcher's
        // width on the way would be counted.
        QSignalSpy resizes(ui->find("launcher"), &QQuickItem::widthChanged);
        QTRY_COMPARE(chatWidth(), 323);
        QCOMPARE(resizes.count(), 0);

        test->pane.tab()->setSearch("owls");
        test->chats.select(test->bats);
        QVERIFY(!ui->find("rightPane"));
        test->chats.select(test->owls);
        // Not awaited: a pane that slid in again would still leave the chat wider at this moment.
        QCOMPARE(chatWidth(), 323);
    }

    void theStripFitsItsWidth_data()
    {
        QTest::addColumn<int>("width");
        QTest::addColumn<int>("count");
        QTest::addColumn<int>("shown");
        QTest::addColumn<double>("buttonWidth");
        QTest::addColumn<bool>("hasMenu");
        // The width is that of the tab opened last, which is the selected one. At 500 pixels four
        // tabs still need no menu and five do, and of 20 tabs 11 are in sight. Without room the
        // selected tab still stays.
        QTest::newRow("one, at its widest") << 300 << 1 << 1 << 238. << false;
        QTest::newRow("with titles") << 500 << 4 << 4 << 114. << false;
        QTest::newRow("icons alone") << 500 << 5 << 5 << 85. << true;
        QTest::newRow("more than fit") << 500 << 20 << 11 << 36. << true;
        QTest::newRow("no room") << 60 << 3 << 1 << 34. << true;
    }
    void theStripFitsItsWidth()
    {
        QFETCH(int, width);
        QFETCH(int, count);
        openFiles(count);
        const auto strip = showStrip(width);
        QTEST(int(shownTabs().size()), "shown");
        QTEST(ui->find("tab " + QString::number(count))->width(), "buttonWidth");
        QTEST(ui->find("allTabs") != nullptr, "hasMenu");
    }

    void theStripMovesNoFurtherThanToTheSelectedTab()
    {
        openFiles(20);
        // Goes round from tab 20 to tab 1, so that the strip begins at the left. Beginning at 10
        // it would have 16 in sight already and would not move.
        test->pane.cycleTab(1);
        const auto strip = showStrip(500);
        // Eleven tabs fit. For 16 the strip moves until 6 to 16 are in sight, 10 lies among them,
        // 4 pulls it back to 4, and 20 needs 10 to 20.
        for (const auto &[selected, first] : {std::pair{16, 6}, {10, 6}, {4, 4}, {20, 10}}) {
            test->pane.select(test->pane.tabs().all()[selected - 1]);
            QCOMPARE(shownTabs().first(), first);
        }
        // With tab 20 gone, 9 to 19 fill the strip, so no room is left empty at its end.
        test->pane.closeTab(test->pane.tab());
        QCOMPARE(shownTabs().first(), 9);

        // A launcher in the place of a page moves nothing.
        test->pane.select(test->pane.tabs().all()[12]);
        test->pane.tab()->visit(TabPane::page);
        test->pane.tab()->travel(true);
        QCOMPARE(shownTabs().first(), 9);

        ui->press("allTabs");
        ui->press("goTo 2");
        QCOMPARE(test->pane.tab()->pane().label(), "2");
        QCOMPARE(shownTabs().first(), 2);
    }

    void tabsAreSelectedOpenedAndClosedInTheStrip()
    {
        openFiles(3);
        QTRY_COMPARE(chatWidth(), 323);
        ui->press("tab 1");
        ui->press("newTab");
        ui->press("close 2");
        QCOMPARE(test->strip(), "1 3 [New tab]");
        // Closing the selected tab goes back to 1, where it was opened, and not to its neighbour
        // 3.
        ui->press("close New tab");
        QCOMPARE(test->strip(), "[1] 3");
        QTest::mouseClick(ui->window, Qt::RightButton, {}, middleOf("tab 3"));
        ui->press("closeOtherTabs");
        QCOMPARE(test->strip(), "[3]");
        QTest::mouseClick(ui->window, Qt::RightButton, {}, middleOf("tab 3"));
        ui->press("closeThisTab");
        QVERIFY(!test->pane.isShown());
        QTRY_VERIFY(!ui->isPopupOpen());
    }

    void theLauncherOpensAFileByKeysAndByItsMenu()
    {
        test->project.write("owl1.md");
        test->project.write("owl2.md");
        key("Ctrl+L");
        ui->type("bat");
        QTRY_VERIFY(ui->find("noMatchingFiles"));
        // Each Escape takes back one thing: the first clears the search and leaves the changes
        // open, the second closes the changes.
        test->pane.setChangesOpen(true);
        key("Escape");
        QVERIFY(ui->find("filesTile") && test->pane.changesOpen());
        key("Escape");
        QVERIFY(!test->pane.changesOpen());
        ui->type("owl");
        QTRY_VERIFY(ui->find("match owl2.md"));
        key("Down");
        key("Return");
        QCOMPARE(test->strip(), "[owl2.md]");

        key("Ctrl+[");
        QVERIFY(ui->find("paneForward"));
        key("Ctrl+L");
        QCOMPARE(ui->find("launcherField")->property("selectedText"), "owl");
        QTRY_COMPARE(chatWidth(), 323);
        QTest::mouseClick(ui->window, Qt::RightButton, {}, middleOf("match owl1.md"));
        ui->press("openInNewTab");
        QCOMPARE(test->strip(), "New tab [owl1.md]");
        QTRY_VERIFY(!ui->isPopupOpen());
    }

    void theKeyboardStaysOnTheSideThatHasIt_data()
    {
        QTest::addColumn<QByteArray>("typed");
        QTest::newRow("a file") << QByteArray("owls");
        QTest::newRow("a page") << QByteArray("http://owls.test");
    }
    void theKeyboardStaysOnTheSideThatHasIt()
    {
        QFETCH(QByteArray, typed);
        const auto isInPane = [this] { return ui->find("rightPane")->isAncestorOf(ui->window->activeFocusItem()); };
        test->project.write("owls.md");
        test->pane.openChangesTab();
        key("Ctrl+T");
        ui->type(typed);
        key("Return");
        QTRY_VERIFY(!ui->find("launcher"));
        QVERIFY(isInPane());
        key("Ctrl+Tab");
        QVERIFY(isInPane());

        // From the composer the same key may change the tab but not take the keyboard. Events are
        // processed first, so that a focus that arrives late is seen too.
        test->composer.requestFocus();
        key("Ctrl+Tab");
        QCoreApplication::processEvents();
        QVERIFY(!isInPane());
    }

    void aTabWhoseFolderIsLostAsksForIt()
    {
        test->workspace.core().guard.disconnectProject();
        test->pane.openInNewTab(TabPane::files, {}, nullptr);
        QTRY_COMPARE(chatWidth(), 323);
        ui->press("chooseProjectFolder");
        test->services.dialogs.answer(test->project.path());
        QTRY_VERIFY(!ui->find("chooseProjectFolder"));
        QCOMPARE(test->strip(), "[Files]");
    }

    void theKeysOfABrowserGoToTheTabOnTheScreen()
    {
        // Leaving the first chat gives Ctrl+[ a chat to return to further down.
        test->chats.select(test->bats);
        openFiles(2);
        key("Ctrl+Tab");
        QCOMPARE(test->strip(), "[1] 2");
        QSignalSpy reloads(test->pane.tab(), &WebTab::refreshRequested);
        key("Ctrl+R");
        QCOMPARE(reloads.count(), 1);
        key("Ctrl+L");
        QCOMPARE(test->strip(), "1 2 [New tab]");
        // Goes to tab 2 and there back to a launcher. Ctrl+] brings the file again before Ctrl+W
        // closes that tab.
        key("Ctrl+Shift+Tab");
        key("Ctrl+[");
        QCOMPARE(test->strip(), "1 [New tab] New tab");
        key("Ctrl+]");
        key("Ctrl+W");
        QCOMPARE(test->strip(), "[1] New tab");

        // A launcher without a history leaves Back to the chats.
        key("Ctrl+T");
        key("Ctrl+[");
        QCOMPARE(test->library.content().current, test->owls);

        QVERIFY(ui->window->isVisible());
        // This time Ctrl+W hides the window, and both tabs are still there.
        key("Ctrl+Shift+B");
        key("Ctrl+W");
        QVERIFY(!ui->window->isVisible());
        QCOMPARE(test->pane.tabs().all().size(), 2);
    }

    void aLinkOfAReplyOpensInATab()
    {
        test->library.changeChat(test->owls)->lines = {{.text = "[The owls of the park](https://owls.test/)"}};
        QTRY_VERIFY(ui->find("replyProse"));
        // Drawing a frame lays the new reply out, so that the point lands on the text of the link.
        ui->window->grabWindow();
        QTest::mouseClick(ui->window, Qt::LeftButton, {}, ui->find("replyProse")->mapToScene({30, 12}).toPoint());
        QCOMPARE(test->strip(), "[page]");
        QVERIFY(test->pane.isShown());
    }

    void theConversationIsSharedWithItsSpeakers()
    {
        test->library.changeChat(test->owls)->lines = {{.user = true, .text = "Owls?"}, {.text = "Three."}};
        ui->press("shareConversation");
        ui->press("saveAsFile");
        test->services.dialogs.answer(test->project.path("chat.md"));
        QTRY_COMPARE(test->project.read("chat.md"), "You\nOwls?\n\nBrindlark\nThree.");
    }
};

QTEST_MAIN(PaneViewsTest)
#include "PaneViewsTest.moc"
