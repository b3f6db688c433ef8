/*
 * Drives a real window over a small site project and checks the controls that appear around a
 * previewed page: the page list, the toolbar, the question before leaving, the build card and the
 * button under a reply. Input goes in through the window, by item name or by key, and the outcome
 * is read back mainly as a strip of tabs, in which brackets stand around the tab just opened. The
 * window works on the desk's workspace, so the desk is built first and torn down last.
 */
#include "tests/WindowOver.h"
#include "tests/workspace/tabs/SiteDesk.h"
#include "workspace/preview/Preview.h"

#include <QClipboard>
#include <QGuiApplication>

/// What the window adds around a page when that is a preview.
class SiteViewsTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<SiteDesk> test;
    std::unique_ptr<WindowOver> ui;

    void key(const char *keys) { QTest::keySequence(ui->window, QKeySequence(keys)); }
    void showPreview()
    {
        key("Ctrl+Alt+P");
        QCOMPARE(test->loadedStrip(), "[site:index.html]");
        QVERIFY(ui->paneSlidesIn());
    }

private slots:
    void init()
    {
        test = std::make_unique<SiteDesk>();
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
    }
    void cleanup()
    {
        // The window goes first because it still refers to the workspace that the desk owns.
        ui.reset();
        test.reset();
    }

    void aPageIsFoundInTheList()
    {
        // Twelve chapters besides the site's own pages make more rows than the list shows at once,
        // so its height must stop at 8 rows of 32, which is 256.
        for (int number = 1; number <= 12; ++number)
            test->project.write(QString("chapter%1.html").arg(number));
        showPreview();
        ui->press("previewPages");
        QTRY_VERIFY(ui->find("page index.html"));
        QVERIFY(ui->find("page index.html")->property("isCurrent").toBool());
        QCOMPARE(ui->find("pages")->height(), 8 * 32);
        ui->press("page about.html");
        QCOMPARE(test->loadedStrip(), "[site:about.html]");

        ui->press("previewPages");
        // Capitals find the lower-case folder, and Return alone opens the match.
        ui->type("DOCS");
        key("Return");
        QTRY_COMPARE(test->strip(), "[site:docs/index.html]");
        QCOMPARE(ui->find("addressField")->property("text"), "/docs/index.html");

        ui->press("previewPages");
        ui->type("bats");
        QTRY_VERIFY(ui->find("noPages"));
        // Return with no match must leave the list open, so the query field is still there; Escape
        // is what closes it.
        key("Return");
        QVERIFY(ui->find("pageQuery"));
        key("Escape");
        QTRY_VERIFY(!ui->find("pageQuery"));
    }

    void theToolbarOffersTheSourceOfAPageAndThePathOfAnythingElse()
    {
        showPreview();
        WebTab *preview = test->pane.tab();
        // A page has no button for copying its path. The button comes with logo.png, and what it
        // copies is the path on disk, not a web address.
        QVERIFY(!ui->find("copyAddress"));
        key("Ctrl+L");
        ui->type("logo.png");
        key("Return");
        ui->press("copyAddress");
        QCOMPARE(QGuiApplication::clipboard()->text(), test->project.path("logo.png"));
        ui->press("pageActions");
        QVERIFY(!ui->find("viewPageSource") && !ui->find("copyUrl"));
        ui->press("returnToStartPage");
        ui->press("openProjectSource");
        QCOMPARE(test->strip(), "site:index.html [index.html]");
        QTRY_VERIFY(ui->find("previewPage")->isEnabled());
        ui->press("previewPage");
        // Compares the tabs by pointer: going back from the source must reuse the preview that was
        // already open, not load a second one.
        QCOMPARE(test->pane.tab(), preview);
    }

    void anOutsideLinkAsksFirst()
    {
        showPreview();
        FakeWebView &view = test->view();
        const WebNavigation link{.url = QUrl("https://example.test/"), .link = WebNavigation::Link::inMainFrame};
        view.navigate(link);
        ui->press("alertCancel");
        // The second navigation has to raise a new question, so the first must be fully withdrawn
        // before it is sent.
        QTRY_VERIFY(!test->pane.tab()->page()->site()->asksToLeave());
        QCOMPARE(test->strip(), "[site:index.html]");

        view.navigate(link);
        ui->press("alertConfirm");
        // Agreeing opens the link in a tab of its own and leaves the preview where it was.
        QCOMPARE(test->loadedStrip(), "site:index.html [page]");
        QTRY_VERIFY(!ui->isPopupOpen());
        test->pane.closeTab(test->pane.tab());
        QVERIFY(!ui->find("alertConfirm"));
    }

    void theBuildCardDraftsItsRequestOnceAndGivesWayToTheBuild()
    {
        test->project.write("index.html", SiteDesk::sourcePage);
        showPreview();
        test->composer.setDraft("Please");
        ui->press("draftBuildRequest");
        // The second press must add nothing: the request stands once in the draft, a blank line
        // after the words already there.
        ui->press("draftBuildRequest");
        QCOMPARE(test->composer.draft(),
            "Please\n\nBuild this project for the local preview. Use its existing build setup and verify the result.");

        test->turn.begin(test->owls, "Working");
        QVERIFY(ui->find("waitingForBuild") && !ui->find("draftBuildRequest"));
        const QString built = test->project.write("dist/index.html");
        test->workspace.preview()->build()->lookForBuild(test->pane.tab());
        // A build that is found while the turn still runs does not replace the page yet. The tab
        // moves to the built file once the turn has stopped.
        QVERIFY(ui->find("buildPrompt"));
        test->turn.stop();
        QTRY_COMPARE(test->pane.tab()->site(), built);
        QVERIFY(!ui->find("buildPrompt"));
    }

    void theReplyOffersThePreviewOnceItsChatHasASite()
    {
        test->library.changeChat(test->owls)->lines = {{.text = "Done.", .savedFiles = {"index.html"}}};
        QTRY_VERIFY(ui->find("showChanges"));
        QVERIFY(!ui->find("showPreview"));
        // Saved files alone offer only the changes. The path set here brings the preview button,
        // and it is the page that opens, although the reply saved index.html.
        test->library.changeChat(test->owls)->sitePath = "about.html";
        ui->press("showPreview");
        QCOMPARE(test->loadedStrip(), "[site:about.html]");
    }
};

QTEST_MAIN(SiteViewsTest)
#include "SiteViewsTest.moc"
