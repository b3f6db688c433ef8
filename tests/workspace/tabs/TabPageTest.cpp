#include "tests/workspace/tabs/PaneDesk.h"

using Link = WebNavigation::Link;
using Target = WebNavigation::Target;

static const QString owls = "https://owls.example/barn?age=2";

class TabPageTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<PaneDesk> test;
    TabPage *page = nullptr;
    FakeWebView *view = nullptr;

private slots:
    void init()
    {
        test = std::make_unique<PaneDesk>();
        page = test->openPage(owls)->page();
        view = test->services.web.views.last();
        QTRY_COMPARE(page->address(), owls);
        view->holdsLoads = true;
    }
    void cleanup() { test.reset(); }

    void tabsWithoutAPageMakeNoView()
    {
        for (int count = 0; count < 20; ++count)
            test->pane.newTab();
        QCOMPARE(test->services.web.views.size(), 1);
    }

    void theFieldFollowsAnAddressUntilItHasArrived()
    {
        QCOMPARE(page->addressText(false), "owls.example");
        page->editAddress(owls);
        QVERIFY(!page->hasDraft());

        page->editAddress(" localhost:3000/é ");
        page->submitAddress();
        QCOMPARE(page->addressText(false), "http://localhost:3000/%C3%A9");
        QCOMPARE(page->address(), owls);
        view->arrive();
        QCOMPARE(page->addressText(false), "localhost");
        QCOMPARE(page->addressText(true), "http://localhost:3000/%C3%A9");
        QCOMPARE(page->backTitles(), QStringList(owls));
    }

    void aRefusedTextStaysAsItWasTyped()
    {
        page->go(" two words ");
        QCOMPARE(page->failure(), "Enter a valid HTTP or HTTPS address.");
        QCOMPARE(page->addressText(false), " two words ");
        QCOMPARE(view->loads.size(), 1);

        page->cancelAddressEdit();
        QCOMPARE(page->failure(), "");
        QCOMPARE(page->addressText(true), owls);
    }

    void aPageCannotStandBelowAnotherSitesAddress()
    {
        const QUrl bank("https://bank.example/login");
        view->navigate({bank});
        view->fail(WebError::unknownName);
        QCOMPARE(page->failure(), "No server with this name was found.");
        QCOMPARE(page->addressText(false), "owls.example");
        page->retry();
        QCOMPARE(view->loads.last(), bank);
        view->fail(WebError::unknownName);
        QCOMPARE(page->addressText(false), bank.toString());

        // The server may answer this as late as it likes.
        view->navigate({QUrl("https://owls.example/204")});
        QCOMPARE(page->failure(), "");
        QCOMPARE(page->addressText(false), "owls.example");
        page->reloadPage();
        QCOMPARE(view->loads.last(), QUrl(owls));
    }

    void saysWhenAnAddressLeadsToNoPage()
    {
        const QUrl count("https://owls.example/count");
        view->navigate({count});
        view->giveNothing();
        QCOMPARE(page->failure(), "");
        view->navigate({count, Target::mainFrame, Link::inMainFrame});
        view->giveNothing();
        QCOMPARE(page->failure(), "There is no page at this address.");
        QCOMPARE(page->remedy(), TabPage::Remedy::otherBrowser);
        QCOMPARE(page->missedAddress(), count);

        view->listener.downloadRefused(QUrl("blob:https://owls.example/1"));
        QCOMPARE(page->failure(), "Files can’t be downloaded here.");
        QCOMPARE(page->missedAddress(), QUrl(owls));
    }

    void aFailedLinkIsShownAndTriedAgain()
    {
        const QUrl gone("https://gone.example/page");
        view->navigate({gone, Target::mainFrame, Link::inMainFrame});
        view->fail(WebError::unknownName);
        QCOMPARE(page->failure(), "No server with this name was found.");
        QCOMPARE(page->addressText(false), gone.toString());

        page->reloadPage();
        QCOMPARE(view->loads.mid(1), QList({gone, gone}));
        QCOMPARE(page->failure(), "");
        page->editAddress("x");
        page->cancelAddressEdit();
        QCOMPARE(page->addressText(false), gone.toString());
        page->stop();
        QCOMPARE(page->addressText(false), "owls.example");
    }

    void decidesWhereThePageMayGo_data()
    {
        QTest::addColumn<QString>("url");
        QTest::addColumn<Target>("target");
        QTest::addColumn<Link>("link");
        QTest::addColumn<QString>("outcome");
        const auto row = [](const char *name, const char *url, Target target, Link link, const char *outcome) {
            QTest::newRow(name) << url << target << link << outcome;
        };
        row("a script's", "http://a.example", Target::mainFrame, Link::none, "allowed");
        row("file", "file:///etc/passwd", Target::mainFrame, Link::inMainFrame, "refused");
        row("data", "data:text/html,x", Target::mainFrame, Link::none, "refused");
        row("data in a frame", "data:text/html,x", Target::innerFrame, Link::none, "allowed");
        row("new tab", "http://a.example", Target::newTab, Link::inMainFrame, "new tab");
        row("new tab from a frame", "http://a.example", Target::newTab, Link::inInnerFrame, "new tab");
        row("a script's new tab", "http://a.example", Target::newTab, Link::none, "refused");
        row("mail in a new tab", "mailto:owls.example", Target::newTab, Link::inMainFrame, "refused");
        row("telephone in a new tab", "tel:112", Target::newTab, Link::inMainFrame, "refused");
        row("password in a new tab", "http://a:b@a.example", Target::newTab, Link::inMainFrame, "refused");
    }
    void decidesWhereThePageMayGo()
    {
        QFETCH(QString, url);
        QFETCH(Target, target);
        QFETCH(Link, link);
        const bool isAllowed = view->navigate({QUrl(url), target, link});
        const bool hasOpened = test->pane.tabs().all().size() > 1;
        QTEST(QString(isAllowed ? "allowed" : hasOpened ? "new tab" : "refused"), "outcome");
        QCOMPARE(page->failure(), "");
        if (hasOpened)
            QCOMPARE(test->services.web.views.last()->loads, {QUrl(url)});
    }

    void zoomsWithinLimits()
    {
        for (const auto &[steps, zoom] : {std::pair(25, 3.0), {-30, 0.5}, {5, 1.0}}) {
            for (int step = 0; step < std::abs(steps); ++step)
                page->zoomBy(steps < 0 ? -1 : 1);
            QVERIFY(view->zoom() == zoom);
        }
    }
};

QTEST_GUILESS_MAIN(TabPageTest)
#include "TabPageTest.moc"
