#include "tests/workspace/tabs/PaneDesk.h"
#include "workspace/projects/Projects.h"

#include <QSignalSpy>

class RightPaneTest : public QObject
{
    Q_OBJECT

    static void deleteWhatWasLetGo() { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }

private slots:
    void anAddressAlwaysGetsATabOfItsOwn()
    {
        PaneDesk test;
        test.workspace.window()->showAutomations(true);
        test.pane.openBrowser();
        test.pane.openBrowser();
        QCOMPARE(test.strip(), "[New tab]");
        QVERIFY(test.pane.isShown() && !test.workspace.window()->showingAutomations());
        QVERIFY(test.services.web.views.isEmpty());
        test.openPage();
        QCOMPARE(test.strip(), "New tab [page]");
    }

    void closingSelectsTheOpenerElseTheNeighbour()
    {
        PaneDesk test;
        WebTab *a = test.openFile("a");
        for (const char *name : {"b", "c", "d", "e"})
            test.pane.openInNewTab(TabPane::document, test.project.write(name), nullptr);
        test.pane.newTab(a);
        const QPointer closed = test.pane.tab();
        test.pane.closeTab(closed);
        test.pane.closeTab(closed);
        QCOMPARE(test.strip(), "[a] b c d e");
        deleteWhatWasLetGo();
        QVERIFY(!closed);

        test.pane.cycleTab(-1);
        test.pane.closeTab(test.pane.tab());
        QCOMPARE(test.strip(), "a b c [d]");
        test.pane.cycleTab(1);
        test.pane.cycleTab(1);
        test.pane.closeTab(test.pane.tab());
        QCOMPARE(test.strip(), "a [c] d");
        test.pane.closeOtherTabs(a);
        QCOMPARE(test.strip(), "[a]");

        QSignalSpy focus(&test.composer, &Composer::focusRequested);
        test.pane.closeTab(a);
        QVERIFY(!test.pane.isShown() && !test.pane.tab());
        QCOMPARE(focus.count(), 1);
    }

    void aTabWalksItsPanes()
    {
        PaneDesk test;
        test.pane.newTab();
        WebTab &tab = *test.pane.tab();
        QVERIFY(tab.isUntouched() && !tab.usesPaneHistory());
        tab.visit(TabPane::files);
        tab.visit(TabPane::document, "/a");
        tab.shownFiles().pendingLine.emplace();
        tab.visit(TabPane::document, "/a");
        QVERIFY(tab.shownFiles().pendingLine);

        for (int step = 0; step < 3; ++step)
            tab.travel(true);
        QVERIFY(!tab.shownFiles().pendingLine);
        QCOMPARE(tab.history(), (PaneHistory{{TabPane::start}, {}, {{TabPane::document, "/a"}, {TabPane::files}}}));
        QVERIFY(tab.usesPaneHistory() && tab.belongsToChat());
        tab.travel(false);
        tab.visit(TabPane::changes);
        QCOMPARE(tab.history(), (PaneHistory{{TabPane::changes}, {{TabPane::start}, {TabPane::files}}}));
    }

    void aLauncherStandsInForAPageUntilItGoesElsewhere()
    {
        PaneDesk test;
        const QPointer page = test.openPage();
        test.openFile("a");
        page->travel(true);
        QCOMPARE(test.strip(), "page [a]");

        test.pane.select(page);
        page->travel(true);
        QCOMPARE(test.strip(), "[New tab] a");
        const QPointer launcher = test.pane.tab();
        deleteWhatWasLetGo();
        launcher->travel(false);
        deleteWhatWasLetGo();
        QVERIFY(page && !launcher);
        QCOMPARE(test.pane.tab(), page);

        page->travel(true);
        test.pane.tab()->visit(TabPane::files);
        deleteWhatWasLetGo();
        QVERIFY(!page && !test.pane.tab()->canGoForward());
    }

    void onlyTheTabOnTheScreenOpensAnother()
    {
        PaneDesk test;
        const QUrl link("https://example.test/next");
        WebTab *first = test.openPage();
        emit first->page()->popup(link);
        QCOMPARE(test.pane.tab()->opener(), first);
        emit first->page()->popup(link);
        test.pane.toggleRightPane();
        emit test.pane.tab()->page()->popup(link);
        QCOMPARE(test.strip(), "page [page]");
        QVERIFY(!test.pane.isShown());
    }

    void aDocumentAndTheChangesReuseTheirTabs()
    {
        PaneDesk test;
        WebTab *a = test.openFile("a");
        WebTab *changes = test.pane.openChangesTab();
        QCOMPARE(changes->opener(), a);
        QCOMPARE(test.openFile("a"), a);
        QCOMPARE(test.pane.shownFile()->file, test.project.path("a"));

        QSignalSpy reloads(changes, &WebTab::refreshRequested);
        changes->review()->setQuery("button");
        test.pane.showChanges("src/Button.tsx");
        QCOMPARE(test.strip(), "a [Changes]");
        QCOMPARE(reloads.count(), 1);
        QCOMPARE(changes->review()->query(), "button");
        QCOMPARE(changes->review()->base(), std::optional(QString()));
        test.pane.showChanges("README.md");
        QCOMPARE(changes->review()->query(), "");
        QCOMPARE(changes->review()->selection(), "README.md");
    }

    void theListOfChangesFloatsOverThePaneAndDocksWithoutIt()
    {
        PaneDesk test;
        test.pane.toggleChanges();
        QVERIFY(test.pane.inspectorVisible() && !test.pane.changesOpen());
        test.pane.openBrowser();
        test.pane.toggleChanges();
        QVERIFY(test.pane.inspectorVisible() && test.pane.changesOpen());
        test.pane.newTab();
        QVERIFY(!test.pane.changesOpen());

        test.chats.startChat();
        QVERIFY(!test.pane.inspectorVisible());
        test.pane.toggleChanges();
        QVERIFY(test.pane.inspectorVisible());
        test.chats.open({}, false);
        QVERIFY(!test.pane.inspectorVisible());
    }

    void whatLiesBehindTheAutomationsIsBroughtUpAndNotHidden()
    {
        PaneDesk test;
        WindowState &window = *test.workspace.window();
        test.pane.toggleChanges();
        window.showAutomations(true);
        test.pane.toggleChanges();
        QVERIFY(test.pane.inspectorVisible() && !window.showingAutomations());

        test.pane.openBrowser();
        window.showAutomations(true);
        test.pane.toggleRightPane();
        QVERIFY(test.pane.isShown() && !window.showingAutomations());
        test.pane.toggleChanges();
        window.showAutomations(true);
        test.pane.toggleChanges();
        QVERIFY(test.pane.changesOpen() && !window.showingAutomations());
    }

    void tabsOfOneNameAreToldApartByTheirPaths()
    {
        PaneDesk test;
        test.openFile("app/index.ts");
        WebTab *other = test.openFile("lib/index.ts");
        const QList<TabRow> &rows = test.pane.rows()->rows();
        QCOMPARE(rows[0].caption, "app/index.ts");
        other->visit(TabPane::files);
        QCOMPARE(rows[0].caption, "index.ts");
        QCOMPARE(rows[0].detail, "app/index.ts");
    }

    void aTileAsksForTheFolderThatItNeeds()
    {
        PaneDesk test;
        FolderChoice &choice = *test.workspace.projects()->choice();
        test.chats.open({}, false);
        test.pane.openBrowser();
        choice.showProjectPane(test.pane.tab(), TabPane::changes);
        test.services.dialogs.answer(test.project.path());
        QTRY_COMPARE(test.strip(), "[Changes]");
        QVERIFY(test.pane.isShown());

        // A tab that is in use keeps what it shows.
        test.openPage();
        choice.openFolderFor(TabPane::files);
        test.services.dialogs.answer(test.project.path());
        QTRY_COMPARE(test.strip(), "Changes page [Files]");
    }
};

QTEST_GUILESS_MAIN(RightPaneTest)
#include "RightPaneTest.moc"
