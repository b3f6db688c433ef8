/*
 * Tests the ad that stands under a finished reply. When a turn ends, a worker script makes a
 * summary, and only then is a page opened in a fake web view, so the status goes from preparing to
 * requesting. The tests then speak for the page, end its reply in various ways or try to lead it
 * elsewhere, and check the status, the reports and whether the page is gone. A fresh desk for each
 * test holds the chats, the fake services and the ad.
 */
#include "tests/workspace/sponsor/SponsorDesk.h"
#include "workspace/account/UserAccount.h"

#include <csignal>

using namespace std::chrono_literals;

// In milliseconds, and generous because these waits depend on a real worker process starting up.
static constexpr int patience = 30'000;

class ReplyAdTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<SponsorDesk> test;

    // Runs a whole turn at once. Tests that need to look in between call the two steps themselves.
    void reply()
    {
        test->turns.begin("Owls?", "Owls.");
        test->turns.finish();
    }
    bool hasAd()
    {
        return QTest::qWaitFor([this] { return test->page() != nullptr; }, patience);
    }
    // Shared by the test that ends an ad during its summary and the one that ends it once the page
    // is there. The words are the ones end() compares with.
    static void addEndings()
    {
        QTest::addColumn<QString>("ending");
        for (const char *ending : {"message", "stop", "other chat", "other line", "sign-out"})
            QTest::newRow(ending) << ending;
    }
    // Any word not compared here signs out, so a new ending needs a branch of its own.
    void end(const QString &ending)
    {
        if (ending == "message")
            test->turns.begin("More?");
        else if (ending == "stop")
            test->turn.stop();
        else if (ending == "other chat")
            test->chats.select(test->bats);
        else if (ending == "other line")
            test->library.changeChat(test->owls)->lines.append(Line());
        else
            test->workspace.account()->signOut();
    }

private slots:
    void init() { test = std::make_unique<SponsorDesk>(); }
    void cleanup() { test.reset(); }

    void standsUnderTheReplyAndIsReportedOnce()
    {
        QCOMPARE(test->status(), "Waiting for a message");
        reply();
        // Checked without waiting: the worker can't have delivered anything before the event loop
        // runs again.
        QCOMPARE(test->status(), "Preparing reply ad");
        QVERIFY(hasAd());
        QCOMPARE(test->status(), "Requesting reply ad");
        const QUuid line = test->library.currentChat()->lines.last().id;
        QCOMPARE(test->replyAd.replySponsor(), line);
        // The page gets the ID of the reply's line as its placement, in capitals and without
        // braces.
        QVERIFY(test->page()->text.contains(
            "workingBanner=false;window.placementID=\"" + line.toString(QUuid::WithoutBraces).toUpper()));

        test->pageSays("Shown · Talvoro");
        // This text isn't taken over, so the earlier status stays.
        test->pageSays("Hacked");
        QCOMPARE(test->status(), "Shown · Talvoro");
        test->pageDelivers({"talvoro", "pelora"}, true);
        // Neither an empty delivery nor a repeated one adds a report, so there is one in the end.
        test->pageDelivers({}, true);
        test->pageDelivers({"talvoro"}, true);
        QCOMPARE(test->reports(), QStringList{"reply  -"});
    }

    void saysWhenThereIsNoSummary()
    {
        // Valid JSON without a summary, so the worker succeeds but no page may be opened.
        test->install("workers/ad-summary.mjs", "console.log('{}')");
        reply();
        QTRY_COMPARE_WITH_TIMEOUT(test->status(), "No reply ad", patience);
        QVERIFY(test->services.web.views.isEmpty());
    }

    void keepsOutOfPrivateTurns_data()
    {
        QTest::addColumn<QString>("kind");
        QTest::addColumn<int>("banners");
        QTest::addColumn<QString>("status");
        QTest::newRow("sensitive message") << "message" << 0 << "Skipped for privacy";
        // The question is harmless, so the banner is still requested. Only the reply ad is left
        // out, because of what the reply says. This row also shows that the zeros in the others
        // aren't due to a banner that never asks.
        QTest::newRow("sensitive reply") << "reply" << 1 << "Skipped for privacy";
        QTest::newRow("uncensored model") << "model" << 0 << "Skipped for privacy";
        QTest::newRow("shared window") << "window" << 0 << "Skipped for privacy";
        // A scheduled run isn't even considered, so the status stays as it was before the turn.
        QTest::newRow("scheduled run") << "schedule" << 0 << "Waiting for a message";
    }
    void keepsOutOfPrivateTurns()
    {
        QFETCH(QString, kind);
        test->banner.showTo(&test->audience);
        test->turn.setScheduledRun(kind == "schedule");
        if (kind == "window")
            test->workspace.core().computer.shareWindow();
        test->turns.begin(kind == "message" ? "A diagnosis?" : "Owls?", kind == "reply" ? "A diagnosis." : "Owls.",
            kind == "model" ? ChatModel::uncensored : ChatModel::privateAI);
        test->audience.pass(2);
        test->turns.finish();
        QTEST(int(test->requestsFor("/mac/banner").size()), "banners");
        QTEST(test->status(), "status");
        QVERIFY(test->services.web.views.isEmpty());
    }

    void endsTheWorkerOfASummaryThatIsNoLongerWanted_data() { addEndings(); }
    void endsTheWorkerOfASummaryThatIsNoLongerWanted()
    {
        QFETCH(QString, ending);
        // The timer keeps the worker alive for good, so it can only disappear by being ended. It
        // writes down its process ID for the test to watch.
        test->install("workers/ad-summary.mjs", "import fs from 'node:fs'; setInterval(() => {}, 1000);"
                                                "fs.writeFileSync('" +
                                                    test->project.path("pid").toUtf8() + "', String(process.pid));");
        reply();
        // The file may not exist yet or still be empty. Both read as 0, which must not reach
        // kill(), where it means the whole process group.
        QTRY_VERIFY_WITH_TIMEOUT(test->project.read("pid").toInt() > 0, patience);
        end(ending);
        // Signal 0 sends nothing and only asks whether the process exists, so a result other than
        // 0 means that it is gone.
        QTRY_VERIFY_WITH_TIMEOUT(kill(test->project.read("pid").toInt(), 0) != 0, patience);
        QCOMPARE(test->status(), ending == "sign-out" ? "Waiting for a message" : "Preparing reply ad");
        QVERIFY(test->services.web.views.isEmpty());
    }

    void goesWithItsPage_data() { addEndings(); }
    void goesWithItsPage()
    {
        QFETCH(QString, ending);
        reply();
        QVERIFY(hasAd());
        test->pageSays(44);
        end(ending);
        QTRY_VERIFY(!test->page());
        QVERIFY(test->replyAd.replySponsor().isNull());
        // The slot has to give back its height as well, or a gap would stay under the reply.
        QCOMPARE(test->replyAd.slot()->height(), 0);
    }

    void goesWhenItsPageNoLongerAnswers()
    {
        // Shortened before the page exists, so the test needn't sit through the usual time limit.
        test->replyAd.slot()->patience = 300ms;
        reply();
        QVERIFY(hasAd());
        int asked = 0;
        // Any answer counts as a sign of life, even a null value. Being asked twice shows that the
        // page is checked again and again, not just once.
        test->page()->answer = [&asked](auto...) { return ++asked, QJsonObject{{"value", QJsonValue()}}; };
        QTRY_COMPARE(asked, 2);
        // From now on the page gives no answer at all, which has to remove it.
        test->page()->answer = nullptr;
        QTRY_VERIFY(!test->page());
        QCOMPARE(test->status(), "Timed out");
    }

    void asksTheSiteForThePage_data()
    {
        QTest::addColumn<int>("code");
        QTest::addColumn<QJsonObject>("answer");
        const QJsonObject failed{{"error", "Ad request failed"}};
        QTest::newRow("200") << 200 << QJsonObject{{"value", "ad"}};
        QTest::newRow("redirect") << 302 << failed;
        // Code 0 is never sent: it tells the test to set up no answer.
        QTest::newRow("silence") << 0 << failed;
    }
    void asksTheSiteForThePage()
    {
        QFETCH(int, code);
        QFETCH(QJsonObject, answer);
        if (code != 0)
            test->services.http.answers[test->sitePath] = {code, {}, "ad"};
        reply();
        QVERIFY(hasAd());
        // The 7 is the number of the page's call, and the answer has to come back under the same
        // number.
        test->page()->listener.hostCalled({7, "ads", QJsonObject{{"path", test->sitePath}, {"body", "{}"}}});
        QTRY_COMPARE(test->page()->answersToPage.value(7), answer);
        // The page names only a path, and the host is added on this side.
        QCOMPARE(test->requestsFor(test->sitePath).first().url.host(), "site.invalid");
    }

    void keepsThePageOnTheSite()
    {
        using Target = WebNavigation::Target;
        using Link = WebNavigation::Link;
        reply();
        QVERIFY(hasAd());
        FakeWebView &page = *test->page();
        QVERIFY(!page.navigate({QUrl("https://moved.invalid")}) && !page.navigate({QUrl("data:text/html,")}));
        // A pressed link with plain http is neither followed nor opened outside, as the list of
        // opened links at the end shows.
        QVERIFY(!page.navigate({QUrl("http://plain.invalid"), Target::mainFrame, Link::inMainFrame}));
        QVERIFY(page.navigate({QUrl("https://site.invalid/more")}));
        // Inner frames may load other hosts, unlike the page itself.
        QVERIFY(page.navigate({QUrl("https://frame.invalid"), Target::innerFrame}));
        // A link pressed in an inner frame doesn't replace the frame's content. It is opened
        // outside instead, and it is the only one in the list.
        QVERIFY(!page.navigate({QUrl("https://pressed.invalid"), Target::innerFrame, Link::inInnerFrame}));
        QTRY_COMPARE(test->opened(), "https://pressed.invalid\n");
    }
};

QTEST_GUILESS_MAIN(ReplyAdTest)
#include "ReplyAdTest.moc"
