#include "tests/workspace/tabs/SiteDesk.h"

using Target = WebNavigation::Target;
using Link = WebNavigation::Link;

class TabSiteTest : public QObject
{
    Q_OBJECT

private slots:
    void loadsOnlyAPageThatTheSiteHas()
    {
        SiteDesk test;
        for (const char *page : {"about", "logo.png", "gone.html", "../index.html"}) {
            test.openSite("about.html");
            QCOMPARE(test.openSite(page)->page()->address(), "morviksite://preview/index.html");
        }
        QCOMPARE(test.pane.tab()->page()->title(), "Preview");
    }

    void theAddressFieldTakesPathsOfTheSite_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("field");
        QTest::addColumn<QString>("strip");
        QTest::newRow("a name") << " about "
                                << "/about"
                                << "[site:about.html]";
        QTest::newRow("query and fragment") << "/about.html?a=é#b"
                                            << "/about.html?a=%C3%A9#b"
                                            << "[site:about.html]";
        QTest::newRow("a folder") << "docs"
                                  << "/docs/"
                                  << "[site:docs/index.html]";
        QTest::newRow("a web address") << "https://example.test"
                                       << "/index.html"
                                       << "site:index.html [page]";
        for (const char *refused : {"", "//about.html", " gone.html", "localhost:3000", "file:///etc/passwd"})
            QTest::newRow(refused) << refused << refused << "";
    }
    void theAddressFieldTakesPathsOfTheSite()
    {
        QFETCH(QString, typed);
        QFETCH(QString, strip);
        SiteDesk test;
        TabPage *page = test.openSite()->page();
        page->editAddress(typed);
        page->submitAddress();
        QCOMPARE(test.loadedStrip(), strip.isEmpty() ? "[site:index.html]" : strip);
        QTEST(page->addressText(false), "field");
        QCOMPARE(page->failure(), strip.isEmpty() ? "Enter a path in this preview or a full HTTP or HTTPS URL." : "");
    }

    void aFolderGetsItsSlash()
    {
        SiteDesk test;
        TabPage *page = test.openSite()->page();
        QVERIFY(!test.view().navigate({QUrl("morviksite://preview/docs?a")}));
        QTRY_COMPARE(page->address(), "morviksite://preview/docs/?a");
    }

    void aLinkOpensInATabOfTheSameKindIfItLeadsToAFile()
    {
        SiteDesk test;
        test.site.previewDocument(test.openFile("about.html"));
        QCOMPARE(test.loadedStrip(), "about.html [file:about.html]");
        for (const Target target : {Target::mainFrame, Target::newTab}) {
            QVERIFY(!test.view().navigate({SiteFolder::address("gone.html"), target, Link::inMainFrame}));
            QCOMPARE(test.pane.tab()->page()->failure(), "This link doesn’t point to an available preview file.");
            QCOMPARE(test.pane.tab()->page()->remedy(), TabPage::Remedy::none);
            test.pane.tab()->page()->cancelAddressEdit();
        }
        test.view().navigate({SiteFolder::address("docs"), Target::newTab, Link::none});
        test.view().navigate({SiteFolder::address("docs"), Target::newTab, Link::inMainFrame});
        QCOMPARE(test.loadedStrip(), "about.html file:about.html [file:docs/index.html]");
        QCOMPARE(test.pane.tab()->page()->address(), "morviksite://preview/docs/");
    }

    void nothingFromOutsideLoadsAndOnlyALinkOnTheScreenAsks()
    {
        SiteDesk test;
        WebTab *preview = test.openSite();
        const TabSite &site = *preview->page()->site();
        const QUrl outside("https://example.test/a");
        const QList<WebNavigation> silent{{outside}, {outside, Target::innerFrame},
            {outside, Target::newTab, Link::inInnerFrame},
            {QUrl("file:///etc/passwd"), Target::mainFrame, Link::inMainFrame}};
        for (const WebNavigation &navigation : silent)
            QVERIFY(!test.view().navigate(navigation));
        test.pane.newTab();
        QVERIFY(!test.view().navigate({outside, Target::mainFrame, Link::inMainFrame}));
        QCOMPARE(site.externalLink(), QUrl());

        test.pane.select(preview);
        QVERIFY(!test.view().navigate({outside, Target::newTab, Link::inMainFrame}));
        QVERIFY(!test.view().navigate({QUrl("https://other.test"), Target::mainFrame, Link::inMainFrame}));
        QCOMPARE(site.externalLink(), outside);
        QCOMPARE(test.strip(), "[site:index.html] New tab");
    }

    void aFinishedLoadSaysWhatIsWrong_data()
    {
        QTest::addColumn<QString>("page");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<bool>("throws");
        QTest::addColumn<QString>("verdict");
        const QByteArray source = SiteDesk::sourcePage;
        QTest::newRow("files are missing") << "index.html" << QByteArray("x") << false << "a.js";
        QTest::newRow("a script has failed too") << "index.html" << QByteArray("x") << true << "index.html · line 3";
        QTest::newRow("the entry is a source") << "index.html" << source << false << "needs a build";
        QTest::newRow("another page is a source") << "about.html" << source << false << "a.js";
    }
    void aFinishedLoadSaysWhatIsWrong()
    {
        QFETCH(QString, page);
        QFETCH(QByteArray, content);
        QFETCH(bool, throws);
        SiteDesk test;
        test.project.write(page, content);
        TabSite &site = *test.openSite(page)->page()->site();
        FakeWebView &view = test.view();
        view.holdsLoads = true;
        view.reload(true);
        view.arrive();
        for (const char *missing : {"b.css", "a.js", "a.gif"})
            site.assets().serve(SiteFolder::address(missing));
        if (throws)
            view.listener.errorUncaught(SiteFolder::address(page), 3);
        view.finish();
        QVERIFY(site.needsBuild() != site.issue().has_value());
        QTEST(site.issue() ? site.issue()->location : "needs a build", "verdict");
        view.reload(true);
        QVERIFY(!site.issue());
    }
};

QTEST_GUILESS_MAIN(TabSiteTest)
#include "TabSiteTest.moc"
