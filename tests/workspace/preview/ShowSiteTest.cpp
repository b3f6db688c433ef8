#include "base/inBackground.h"
#include "tests/workspace/tabs/SiteDesk.h"
#include "workspace/tabs/ChatSite.h"

#include <QThreadPool>

using Preparation = void (*)(SiteDesk &);

class ShowSiteTest : public QObject
{
    Q_OBJECT

private:
    static void answer(SiteDesk &test, const QUuid &chat) { emit test.workspace.core().ending.answered(chat); }

    static void addWhatTheUserHasDone()
    {
        QTest::addColumn<Preparation>("prepare");
        QTest::addColumn<QString>("strip");
        QTest::addColumn<bool>("isShown");
        QTest::newRow("nothing") << +[](SiteDesk &) {} << "[site:index.html]" << true;
        QTest::newRow("opened a launcher")
            << +[](SiteDesk &test) { test.pane.newTab(); } << "New tab [site:index.html]" << true;
        QTest::newRow("reads a web page")
            << +[](SiteDesk &test) { test.openPage(); } << "[page] site:index.html" << true;
        QTest::newRow("hid the pane") << +[](SiteDesk &test) {
            test.openPage();
            test.pane.toggleRightPane();
        } << "[page]" << false;
        QTest::newRow("closed the preview in this turn") << +[](SiteDesk &test) {
            test.openPage();
            test.pane.closeTab(test.openSite());
        } << "[page]" << true;
        QTest::newRow("reads another page of the site")
            << +[](SiteDesk &test) { test.openSite("about.html"); } << "[site:about.html]" << true;
        QTest::newRow("went back from the preview")
            << +[](SiteDesk &test) { test.pane.showLauncher(test.openSite()); } << "[New tab]" << true;
        QTest::newRow("writes a task among the automations")
            << +[](SiteDesk &test) { test.workspace.window()->showAutomations(true); } << "[site:index.html]" << true;
    }

private slots:
    void aSavedHomepageAppearsUnlessThatDisturbs_data() { addWhatTheUserHasDone(); }
    void aSavedHomepageAppearsUnlessThatDisturbs()
    {
        QFETCH(Preparation, prepare);
        SiteDesk test;
        test.turn.begin(test.owls, "Working");
        prepare(test);
        const bool showsAutomations = test.workspace.window()->showingAutomations();
        test.site.previewSavedHomepage("about.html");
        test.site.previewSavedHomepage("index.html");
        QTEST(test.loadedStrip(), "strip");
        QTEST(test.pane.isShown(), "isShown");
        QCOMPARE(test.workspace.window()->showingAutomations(), showsAutomations);
    }

    void theSiteAppearsAfterAnAnswerUnlessThatDisturbs_data() { addWhatTheUserHasDone(); }
    void theSiteAppearsAfterAnAnswerUnlessThatDisturbs()
    {
        QFETCH(Preparation, prepare);
        SiteDesk test;
        test.turn.begin(test.owls, "Working");
        prepare(test);
        const bool showsAutomations = test.workspace.window()->showingAutomations();
        test.library.changeChat(test.owls)->sitePath.clear();
        answer(test, test.owls);
        QTRY_COMPARE(test.chat().sitePath, "index.html");
        QVERIFY(test.site.hasSite());
        QTEST(test.loadedStrip(), "strip");
        QTEST(test.pane.isShown(), "isShown");
        QCOMPARE(test.workspace.window()->showingAutomations(), showsAutomations);
    }

    void aChatInTheBackgroundOnlyRemembersItsSite()
    {
        SiteDesk test;
        test.turn.begin(test.bats, "Working");
        test.site.previewSavedHomepage("index.html");
        answer(test, test.bats);
        QTRY_COMPARE(test.library.chat(test.bats)->sitePath, "index.html");
        QCOMPARE(test.chat().sitePath, "");
        QCOMPARE(test.strip(), "");
    }

    void aSiteThatTheTurnHasBuiltReplacesAllPreviews()
    {
        SiteDesk test;
        test.openSite("about.html");
        test.view().navigate(
            {SiteFolder::address("docs"), WebNavigation::Target::newTab, WebNavigation::Link::inMainFrame});
        test.openPage();
        QCOMPARE(test.loadedStrip(), "site:about.html site:docs/index.html [page]");

        test.turn.begin(test.owls, "Working");
        test.writeAt("game/dist/index.html", 5);
        answer(test, test.owls);
        QTRY_COMPARE(test.chat().sitePath, "game/dist/index.html");
        QCOMPARE(test.chat().previewPage, "");
        QCOMPARE(test.loadedStrip(), "site:index.html [page]");
        QCOMPARE(test.pane.tabs().all().first()->site(), test.project.path("game/dist/index.html"));
    }

    void aSearchShowsNothingInAnotherChatAndSparesAChatThatHasGoneOn()
    {
        PaneDesk test;
        test.project.write("pages/owls.html");
        test.site.showSitePreview();
        test.library.changeChat(test.owls)->lines.append({.text = "Go on"});
        test.chats.select(test.bats);
        workerThreads().waitForDone();
        QCoreApplication::processEvents();
        QCOMPARE(test.strip(), "");
        QCOMPARE(test.library.chat(test.owls)->sitePath, "");
    }

    void theCommandFindsAPageAnywhereOrSaysWhatIsMissing()
    {
        PaneDesk test;
        test.site.showSitePreview();
        QTRY_COMPARE(test.workspace.window()->notice(), "No HTML preview found in this project");
        test.project.write("pages/owls.html");
        test.site.showSitePreview();
        QTRY_COMPARE(test.strip(), "[site:owls.html]");
        QCOMPARE(test.library.chat(test.owls)->sitePath, "pages/owls.html");

        test.chats.startChat();
        test.chats.clearDraftProject();
        test.site.showSitePreview();
        QVERIFY(test.services.dialogs.isOpen());
    }

    void aChatThatSpeaksOfAPageGetsItOnOpening()
    {
        PaneDesk test;
        test.project.write("pages/owls.html");
        ThreadInfo *chat = test.library.changeChat(test.bats);
        chat->lines.append({.text = "See [the manual](https://owls.example/manual.html)."});
        QVERIFY(!ChatSite::isMentioned(*chat));
        chat->lines.append({.text = "I wrote OWLS.HTML."});
        test.chats.select(test.bats);
        QTRY_COMPARE(test.strip(), "[site:owls.html]");
    }

    void thePageShownLastComesBack()
    {
        SiteDesk test;
        test.openFile("notes.txt");
        WebTab *preview = test.openSite("docs/index.html");
        QCOMPARE(test.chat().previewPage, "docs/index.html");
        preview->page()->loadInSite(SiteFolder::address("logo.png"));
        QCOMPARE(test.loadedStrip(), "notes.txt [site:logo.png]");
        QCOMPARE(test.chat().previewPage, "docs/index.html");

        test.chats.select(test.bats);
        QCOMPARE(test.loadedStrip(), "[site:index.html]");
        test.chats.select(test.owls);
        QCOMPARE(test.pane.tab(), preview);
        Restarted again(test);
        QCOMPARE(SiteDesk::loadedStrip(again.pane), "notes.txt [site:docs/index.html]");
    }

    void aHiddenPreviewComesBackOnceAndOnItsPage_data()
    {
        QTest::addColumn<void (*)(Restarted &)>("open");
        QTest::newRow("the pane's button") << +[](Restarted &again) { again.pane.toggleRightPane(); };
        QTest::newRow("the command") << +[](Restarted &again) { again.site.showSitePreview(); };
        QTest::newRow("the pill") << +[](Restarted &again) { again.site.showResult(true); };
    }
    void aHiddenPreviewComesBackOnceAndOnItsPage()
    {
        using Opening = void (*)(Restarted &);
        QFETCH(Opening, open);
        SiteDesk test;
        test.openFile("notes.txt");
        test.openSite("about.html");
        test.pane.toggleRightPane();
        Restarted again(test);
        QCOMPARE(again.strip(), "");
        open(again);
        QCOMPARE(SiteDesk::loadedStrip(again.pane), "notes.txt [site:about.html]");
        QVERIFY(again.pane.isShown());
    }

    void aPreviewWaitsForTheFirstFrame()
    {
        SiteDesk test;
        test.library.changeChat(test.bats)->previewPage = "about.html";
        test.workspace.window()->setStarting(true);
        test.chats.select(test.bats);
        test.site.showSitePreview();
        QVERIFY(test.pane.tab() && test.services.web.views.isEmpty());
        test.workspace.window()->setStarting(false);
        QCOMPARE(test.loadedStrip(), "[site:about.html]");
    }

    void previewsThatWentStaleWhileAwayDoNotComeBack()
    {
        SiteDesk test;
        test.project.write("index.html", SiteDesk::sourcePage);
        test.openSite();
        test.site.previewDocument(test.openFile("about.html"));
        QCOMPARE(test.loadedStrip(), "site:index.html about.html [file:about.html]");
        test.pane.cycleTab(-1);

        test.chats.select(test.bats);
        QFile::remove(test.project.path("about.html"));
        const QString built = test.project.write("dist/index.html");
        test.chats.select(test.owls);
        QCOMPARE(test.loadedStrip(), "[about.html] site:index.html");
        QCOMPARE(test.pane.tabs().all().last()->site(), built);
    }

    void thePaneOpensWithTheSiteUnlessTheUserHasLeftSomethingThere()
    {
        SiteDesk test;
        test.pane.toggleRightPane();
        QCOMPARE(test.loadedStrip(), "[site:index.html]");
        test.pane.newTab();
        test.pane.tab()->setSearch("owl");
        test.pane.toggleRightPane();
        test.pane.toggleRightPane();
        QCOMPARE(test.strip(), "site:index.html [New tab]");

        test.pane.cycleTab(1);
        test.pane.toggleRightPane();
        QFile::rename(test.project.path("index.html"), test.project.path("index.htm"));
        test.pane.toggleRightPane();
        QCOMPARE(test.loadedStrip(), "New tab [site:index.htm]");
    }

    void aPageInAnUnusualPlaceReplacesTheLauncher()
    {
        PaneDesk test;
        test.project.write("pages/owls.html");
        test.pane.toggleRightPane();
        QCOMPARE(test.strip(), "[New tab]");
        QTRY_COMPARE(test.strip(), "[site:owls.html]");
    }

    void thePillsShowTheResult()
    {
        SiteDesk test;
        test.library.changeChat(test.owls)->lines = {{.savedFiles = {"a", "b"}}, {.text = "Nothing more."}};
        test.openSite("about.html");
        test.site.showResult(false);
        QCOMPARE(test.strip(), "site:about.html [Changes]");
        QCOMPARE(test.pane.tab()->review()->selection(), "b");
        test.site.showResult(true);
        QCOMPARE(test.strip(), "[site:about.html] Changes");
        test.pane.closeTab(test.pane.tab());
        test.site.showResult(true);
        QCOMPARE(test.loadedStrip(), "Changes [site:about.html]");

        QDir(test.project.path()).removeRecursively();
        test.workspace.core().guard.disconnectProject();
        test.site.showResult(true);
        QCOMPARE(test.notice(), "Reconnect the project folder to open it");
    }
};

QTEST_GUILESS_MAIN(ShowSiteTest)
#include "ShowSiteTest.moc"
