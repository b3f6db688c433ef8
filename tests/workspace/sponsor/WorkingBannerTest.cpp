#include "tests/workspace/sponsor/SponsorDesk.h"
#include "tests/workspace/tools/Pending.h"
#include "workspace/tools/Tools.h"

class WorkingBannerTest : public QObject
{
    Q_OBJECT

    std::unique_ptr<SponsorDesk> test;

    void begin(const QString &message = "Deploy the owls", const QString &reply = {})
    {
        test->turns.begin(message, reply);
        pass(0);
    }
    void pass(int seconds) { test->audience.pass(seconds); }
    qsizetype requests() const { return test->requestsFor("/mac/banner").size() + test->requestsFor("/ad").size(); }
    qsizetype impressions() const { return test->requestsFor("/seen").size(); }
    bool isShown() const { return test->banner.canShow() && test->banner.creative()->isThere(); }

private slots:
    void init()
    {
        test = std::make_unique<SponsorDesk>();
        test->banner.showTo(&test->audience);
    }
    void cleanup() { QCOMPARE(std::exchange(test, {})->workspace.window()->error(), ""); }

    void comesAndGoesWithARealTurn()
    {
        test->services.http.answers["/account"] = {200, {}, "{\"plan\": \"free\", \"working_banner\": true}"};
        test->send("[{'status': 'postgres'}, {'wait': 60000}]");
        QTRY_VERIFY_WITH_TIMEOUT(isShown(), 20'000);
        const auto headers = test->requestsFor("/mac/banner").first().headers;
        QCOMPARE(headers.value(1).second, "database");
        QCOMPARE(QUuid(headers.value(2).second), test->turn.run());
        test->turn.stop();
        QVERIFY(!isShown() && !test->audience.isWaitedFor());
    }

    void makesWayAndComesBack()
    {
        begin();
        WindowState &window = *test->workspace.window();
        std::optional<Pending> question;
        const ToolRequest asking{.prompt = {"Which?", "", QStringList()}, .valid = [] { return true; }};
        const QList<std::function<void(bool)>> others{
            [&](bool on) { test->approvals.setPending(on ? QList{Approval()} : QList<Approval>()); },
            [&](bool on) {
                on ? void(question.emplace(test->workspace.tools()->prompts()->requestTool(asking))) : question.reset();
            },
            [&](bool on) { window.setShowAccount(on); },
            [&](bool on) { window.setGitOpen(on); },
            [&](bool on) { window.showAutomations(on); },
            [&](bool on) { window.setMode(on ? WindowState::Mode::chat : WindowState::Mode::code); },
            [&](bool on) { test->pane.setExpandedBrowser(on); },
            [&](bool on) { test->workspace.project()->setPicking(on); },
            [&](bool on) { test->chats.select(on ? test->bats : test->owls); },
        };
        for (const auto &setOther : others) {
            setOther(true);
            pass(70);
            QVERIFY(!isShown());
            setOther(false);
            pass(0);
            QVERIFY(isShown());
        }
        QCOMPARE(requests(), 1);
        QCOMPARE(impressions(), 0);
    }

    void countsAnImpressionOnceAfterAWholeSecond()
    {
        test->audience.attends = false;
        begin();
        pass(3);
        QCOMPARE(test->status(), "Shown · Gravity");
        test->audience.attends = true;
        pass(1);
        QCOMPARE(impressions(), 0);
        pass(1);
        QCOMPARE(impressions(), 1);
        QVERIFY(test->requestsFor("/seen").first().headers.isEmpty());
        // The same creative is offered again.
        pass(58);
        QCOMPARE(impressions(), 1);
        QVERIFY(!isShown());
        QCOMPARE(test->reports(), (QStringList{"banner gravity gravity", "banner gravity -"}));
    }

    void rotatesAfterAMinuteOfLooking()
    {
        test->offer({{"title", "Owl"}, {"impUrl", "http://ads.invalid/seen"}});
        begin();
        pass(59);
        for (bool *condition : {&test->audience.sees, &test->audience.attends}) {
            *condition = false;
            pass(70);
            *condition = true;
        }
        test->banner.setProperty("hovering", true);
        pass(70);
        test->banner.setProperty("hovering", false);
        QCOMPARE(requests(), 1);
        pass(1);
        QCOMPARE(requests(), 2);
        QVERIFY(isShown());
        QCOMPARE(impressions(), 0);
    }

    void followsTheBackendsAnswer_data()
    {
        QTest::addColumn<int>("code");
        QTest::addColumn<QByteArray>("header");
        QTest::addColumn<QString>("status");
        QTest::addColumn<int>("secondsToNext");
        QTest::addColumn<QString>("reports");
        const auto row = [](const char *name, int code, const char *header, const char *status, int seconds,
                             const char *reports = "") {
            QTest::newRow(name) << code << QByteArray(header) << status << seconds << reports;
        };
        row("retry", 204, "retry-after:30", "Waiting for banner refresh", 30);
        row("retry at once", 204, "retry-after:0", "No Gravity banner returned", 60);
        row("retry much later", 204, "retry-after:120", "No Gravity banner returned", 60);
        row("empty", 204, "x-morvik-inventory:live", "No Gravity banner returned", 60, "banner gravity -");
        row("fallback, but not live", 204, "x-morvik-fallback:mac-chat-working", "No Gravity banner returned", 60);
        row("disabled", 200, "x-morvik-inventory:disabled", "Requesting Gravity banner", 0);
        row("500", 500, "retry-after:30", "Gravity request failed", 60);
        row("silence", 0, ":", "Gravity request failed", 60);
    }
    void followsTheBackendsAnswer()
    {
        QFETCH(int, code);
        QFETCH(QByteArray, header);
        QFETCH(int, secondsToNext);
        HttpReply &reply = test->services.http.answers["/mac/banner"];
        reply = {code, {{header.split(':')[0], header.split(':')[1]}}, reply.body};
        if (code == 0)
            test->services.http.answers.remove("/mac/banner");
        begin();
        QVERIFY(!isShown() && !test->page());
        QTEST(test->status(), "status");
        QTEST(test->reports().join(';'), "reports");
        QCOMPARE(test->audience.isWaitedFor(), secondsToNext > 0);
        pass(secondsToNext - 1);
        QCOMPARE(requests(), 1);
        pass(1);
        QCOMPARE(requests(), secondsToNext > 0 ? 2 : 1);
    }

    void asksOnceForATurnWithoutTheFlag()
    {
        test->library.change().account->working_banner.reset();
        test->audience.sees = false;
        begin();
        pass(3);
        QCOMPARE(requests(), 0);
        test->audience.sees = true;
        pass(130);
        QVERIFY(isShown());
        test->chats.select(test->bats);
        pass(1);
        test->chats.select(test->owls);
        pass(1);
        QVERIFY(isShown());
        // Nor does a loop that begins anew in the same turn get another.
        test->turn.setStatus(TurnLaunch::connecting);
        test->turn.setStatus("Working");
        pass(1);
        QCOMPARE(test->requestsFor("/ad").size(), 1);
        QCOMPARE(test->reports(), QStringList());

        test->turn.stop();
        begin();
        QCOMPARE(requests(), 2);
    }

    void asksForNothingWhenSwitchedOff()
    {
        test->library.change().account->working_banner = false;
        begin();
        QVERIFY(requests() == 0 && !test->audience.isWaitedFor());
    }

    void dropsTheAnswerForAnotherAccount()
    {
        test->turns.begin("Owls");
        test->library.change().account->token = "another";
        pass(1);
        QVERIFY(!isShown() && test->reports().isEmpty() && !test->audience.isWaitedFor());
    }

    void opensTheAddressOnlyWhileItCanBeSeen()
    {
        begin();
        test->audience.sees = false;
        test->banner.open();
        test->audience.sees = true;
        test->banner.open();
        QTRY_COMPARE(test->opened(), "https://ads.invalid/click\n");
    }

    void tellsTheFallbackOnlyTopics_data()
    {
        QTest::addColumn<QString>("reply");
        QTest::addColumn<QString>("answer");
        QTest::newRow("no reply yet") << " \n"
                                      << "";
        QTest::newRow("a reply") << "The owls' database"
                                 << "Database hosting and data storage.";
    }
    void tellsTheFallbackOnlyTopics()
    {
        QFETCH(QString, reply);
        QFETCH(QString, answer);
        test->offerFallback();
        begin("Deploy the owls", reply);
        QCOMPARE(test->status(), "Requesting working ad");
        QVERIFY(test->page()->text.contains(
            "{\"question\":\"Cloud hosting and application deployment.\",\"answer\":\"" + answer + "\"}"));
        QVERIFY(!test->page()->text.contains("owls"));
    }

    void givesASensitiveReplyNoFallback()
    {
        test->offerFallback();
        begin("Owls", "The diagnosis");
        QVERIFY(test->services.web.views.isEmpty());
        QCOMPARE(test->reports(), QStringList{"banner gravity -"});
    }

    void reportsAFallbackOnce_data()
    {
        QTest::addColumn<QStringList>("events");
        QTest::addColumn<QString>("status");
        QTest::addColumn<QString>("reports");
        QTest::addColumn<bool>("stays");
        const QString none = "No working ad returned", filled = "banner gravity,pelora,talvoro talvoro";
        QTest::newRow("filled") << QStringList{"Shown · Talvoro", "filled"} << "Shown · Talvoro" << filled << true;
        QTest::newRow("empty") << QStringList{"No ad returned", "empty"} << none << "banner gravity,talvoro -" << false;
        QTest::newRow("timed out") << QStringList{"Timed out", "filled"} << none << "banner gravity -" << false;
        QTest::newRow("displaced") << QStringList{"approval", "filled"} << none << "banner gravity -" << false;
        QTest::newRow("the turn ends") << QStringList{"stop"} << none << "banner gravity -" << false;
        QTest::newRow("filled, then displaced")
            << QStringList{"Shown · Pelora", "filled", "approval"} << "Shown · Pelora" << filled << false;
        QTest::newRow("replaced") << QStringList{"minute"} << "Gravity request failed"
                                  << "" << false;
    }
    void reportsAFallbackOnce()
    {
        QFETCH(QStringList, events);
        test->offerFallback();
        begin();
        test->answerWith({500, {}, {}});
        for (const QString &event : events) {
            if (event == "filled")
                test->pageDelivers({"pelora", "talvoro"}, true);
            else if (event == "empty")
                test->pageDelivers({"talvoro"}, false);
            else if (event == "approval")
                test->approvals.setPending({Approval()});
            else if (event == "stop")
                test->turn.stop();
            else if (event == "minute")
                pass(60);
            else
                test->pageSays(event);
        }
        pass(0);
        QTEST(test->status(), "status");
        QTEST(test->reports().join(';'), "reports");
        QTEST(test->page() != nullptr, "stays");
    }
};

QTEST_GUILESS_MAIN(WorkingBannerTest)
#include "WorkingBannerTest.moc"
