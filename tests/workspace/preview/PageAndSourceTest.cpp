#include "tests/workspace/tabs/SiteDesk.h"

class PageAndSourceTest : public QObject
{
    Q_OBJECT

private slots:
    void thePageTileLeadsToTheOnePreview()
    {
        SiteDesk test;
        test.library.changeChat(test.owls)->previewPage = "about.html";
        test.pane.newTab();
        WebTab *launcher = test.pane.tab();
        test.openPage();
        test.pane.select(launcher);
        test.site.openPage(launcher);
        QCOMPARE(test.loadedStrip(), "[site:about.html] page");
        WebTab *preview = test.pane.tab();

        test.pane.newTab();
        test.site.openPage(test.pane.tab());
        QCOMPARE(test.strip(), "[site:about.html] page");
        preview->travel(true);
        QCOMPARE(test.strip(), "[New tab] page");
        test.site.openPage(test.pane.tab());
        QCOMPARE(test.strip(), "[site:about.html] page");
        QCOMPARE(test.pane.tab(), preview);
    }

    void withoutASiteThePageTileGivesAnEmptyPage()
    {
        PaneDesk test;
        test.pane.newTab();
        test.site.openPage(test.pane.tab());
        QCOMPARE(test.strip(), "[page]");
    }

    void forwardBringsBackOnlyAPreviewThatStillFits()
    {
        SiteDesk test;
        test.pane.showLauncher(test.openSite("about.html"));
        WebTab *launcher = test.pane.tab();
        QFile::remove(test.project.path("about.html"));
        launcher->travel(false);
        QCOMPARE(test.notice(), "This preview is no longer available");
        QCOMPARE(test.strip(), "[New tab]");

        test.site.previewDocument(test.openFile("index.html"));
        test.pane.select(launcher);
        launcher->travel(false);
        QCOMPARE(test.loadedStrip(), "index.html [site:index.html]");
    }

    void aDocumentIsShownAsAPage_data()
    {
        QTest::addColumn<QString>("document");
        QTest::addColumn<QString>("site");
        QTest::addColumn<QString>("tab");
        QTest::newRow("the entry") << "dist/index.html"
                                   << "dist/index.html"
                                   << "[site:index.html]";
        QTest::newRow("a page of the site") << "dist/a b/50%.html"
                                            << "dist/index.html"
                                            << "[file:a b/50%.html]";
        QTest::newRow("a page outside the site") << "about.html"
                                                 << "about.html"
                                                 << "[file:about.html]";
        QTest::newRow("a source that is built") << "index.html"
                                                << "dist/index.html"
                                                << "[site:index.html]";
        QTest::newRow("a source of the React app") << "src/main.tsx"
                                                   << "dist/index.html"
                                                   << "[site:index.html]";
    }
    void aDocumentIsShownAsAPage()
    {
        QFETCH(QString, document);
        QFETCH(QString, site);
        SiteDesk test;
        for (const char *file : {"dist/index.html", "dist/app.js", "dist/.brindlark-preview", "src/main.tsx"})
            test.project.write(file);
        WebTab *text = test.openFile(document);
        test.project.write("index.html", SiteDesk::sourcePage);
        for (int press = 0; press < 2; ++press) {
            test.pane.select(text);
            test.site.previewDocument(text);
            QTEST(test.loadedStrip().section(".html ", -1).section(".tsx ", -1), "tab");
        }
        QCOMPARE(test.pane.tabs().all().size(), 2);
        QCOMPARE(test.pane.tab()->site(), test.project.path(site));
    }

    void anAssetLeadsToThePreviewThatUsesIt()
    {
        SiteDesk test;
        WebTab *preview = test.openSite();
        WebTab *sheet = test.openFile("style.css");
        test.site.previewDocument(sheet);
        QCOMPARE(test.notice(), "No matching preview found");
        preview->page()->site()->assets().serve(SiteFolder::address("style.css"));
        test.site.previewDocument(sheet);
        QCOMPARE(test.strip(), "[site:index.html] style.css");
    }

    void aPageLeadsToItsSource()
    {
        SiteDesk test;
        for (const char *file : {"dist/index.html", "dist/app.js", "dist/.brindlark-preview", "src/main.tsx"})
            test.project.write(file);
        WebTab *preview = test.openSite();
        QCOMPARE(test.pane.shownFile()->file, test.project.path("dist/index.html"));
        QVERIFY(test.pane.shownFile()->isPage);
        for (const bool preferProjectSource : {true, false, true}) {
            test.pane.select(preview);
            test.site.openPageSource(preview, preferProjectSource);
        }
        QCOMPARE(test.strip(), "site:index.html [main.tsx] index.html");
        QCOMPARE(test.pane.tabs().all().last()->path(), test.project.path("dist/index.html"));
    }
};

QTEST_GUILESS_MAIN(PageAndSourceTest)
#include "PageAndSourceTest.moc"
