/*
 * Checks the sponsored banner and the sponsored page under a reply, in a real window with a real
 * web engine. SponsorDesk supplies the workspace, the scripted turns, the canned answers and a
 * record of what was requested, reported and opened. Most tests set an offer first, then run a
 * turn, then wait for a status, because the offer is fetched as the turn goes on. Web pages work
 * in their own time, so what depends on them is awaited with long limits. The last test leaves the
 * desk and window aside and runs against a local backend to see what is sent.
 */
#include "tests/LocalBackend.h"
#include "tests/RealWebEngine.h"
#include "tests/WindowOver.h"
#include "tests/workspace/sponsor/SponsorDesk.h"
#include "ui/controls/Popups.h"
#include "ui/sponsor/WindowAudience.h"
#include "ui/transcript/ReadingPosition.h"

// In milliseconds, so a minute. A wait ends as soon as its condition holds; the limit matters just
// for failures.
static constexpr int patience = 60'000;

/// Sponsored lines in the real window, with real pages.
class SponsorViewsTest : public QObject
{
    Q_OBJECT

    RealWebEngine m_web;
    std::unique_ptr<SponsorDesk> test;
    // Refers to the desk's workspace, so cleanup() destroys it first.
    std::unique_ptr<WindowOver> ui;

    QString textOf(const QString &name) { return ui->find(name) ? ui->find(name)->property("text").toString() : ""; }
    // Draws a frame first, so that the position reflects the latest layout. The item must exist;
    // there is no fallback here.
    QPoint middleOf(const QString &name)
    {
        ui->window->grabWindow();
        const QQuickItem *item = ui->find(name);
        return item->mapToScene(item->boundingRect().center()).toPoint();
    }
    ReadingPosition &position() { return *qobject_cast<ReadingPosition *>(ui->find("readingPosition")); }
    // Evaluates a function body inside the page of the reply ad, so a result needs a return. The
    // page must have been created already.
    QJsonValue run(const QString &body) { return resultOf(test->replyAd.slot()->page()->evaluate(body)); }
    // Sets what the site answers from now on, so it has to come before the turn that asks.
    void siteOffers(const QString &brand, const QString &address = "https://ads.invalid/page")
    {
        const QJsonObject ad{{"brandName", brand}, {"adText", "Hoot"}, {"clickUrl", address}};
        test->services.http.answers[test->sitePath] = {200, {}, QJsonDocument(ad).toJson()};
    }
    void reply(const QString &text = "Owls.")
    {
        test->turns.begin("Owls?", text);
        test->turns.finish();
    }
    bool tells(const QString &status)
    {
        return QTest::qWaitFor([&] { return test->status() == status; }, patience);
    }
    bool isGuardGone()
    {
        return QTest::qWaitFor([this] { return !ui->find("cardGuard"); });
    }

private slots:
    void init()
    {
        test = std::make_unique<SponsorDesk>();
        // Set before the window is made, so that its pages come from the real engine.
        test->services.web.real = &m_web.engine;
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
        test->banner.showTo(&test->audience);
    }
    void cleanup()
    {
        ui.reset();
        test.reset();
    }

    void showsACreativeAsItWasTyped()
    {
        const QString markup = "<img src='https://ads.invalid/spy'>";
        // The brand is 693 characters long and the text is an image tag. The text must appear as
        // typed and in full width, so it is the brand that gives way, and the banner keeps its
        // height of 52.
        test->offer({{"brandName", QString("ölbaum ").repeated(99)}, {"adText", markup}});
        test->turns.begin("Owls?");
        QTRY_COMPARE(textOf("bannerLine"), markup);
        QCOMPARE(textOf("bannerInitial"), "Ö");
        QCOMPARE(ui->find("workingBanner")->height(), 44 + 8);
        const QQuickItem *line = ui->find("bannerLine");
        QVERIFY(line->width() >= line->implicitWidth());

        // A guard covers the card for a while; a press is meaningful once it has gone.
        QVERIFY(isGuardGone());
        ui->press("bannerRow");
        QTRY_COMPARE(test->opened(), "https://ads.invalid/click\n");
        QVERIFY(test->banner.property("hovering").toBool());
        // The pointer doesn't move, but the banner goes out of sight with the mode, so hovering
        // must end without a mouse event.
        test->workspace.window()->setMode(WindowState::Mode::chat);
        QVERIFY(!test->banner.property("hovering").toBool());
    }

    void knowsWhoLooks()
    {
        // The engine's own singleton, the one the window uses, so that the audience learns of the
        // alert opened below.
        const auto *popups = ui->engine.singletonInstance<Popups *>(qmlTypeId("Brindlark.Ui", 1, 0, "Popups"));
        const WindowAudience audience(ui->window, *popups);
        // Being visible isn't enough for attention: the user must have done something in the
        // window, such as typing a letter.
        QVERIFY(audience.canSee() && !audience.isAttentive());
        ui->type("a");
        QVERIFY(audience.isAttentive());

        test->workspace.window()->alerts()->askToDelete(*test->library.currentChat());
        QTRY_VERIFY(!audience.canSee());
        test->workspace.window()->alerts()->close();
        QTRY_VERIFY(audience.canSee());
        // Another active window takes away the attention, whereas an alert or minimising takes
        // away the sight.
        QWindow other;
        other.show();
        other.requestActivate();
        QTRY_VERIFY(!audience.isAttentive());
        ui->window->showMinimized();
        QVERIFY(!audience.canSee());
    }

    void holdsAFallbackUnderThePointer()
    {
        test->offerFallback();
        siteOffers("Owl");
        test->turns.begin("Owls?");
        QVERIFY(tells("Shown · Talvoro"));
        // The report names the sources that were asked and, last, the one that was shown; a dash
        // stands there if there was none.
        QTRY_COMPARE(test->reports(), QStringList{"banner gravity,talvoro talvoro"});
        QCOMPARE(ui->find("workingBanner")->height(), 44 + 8);
        // Begins and ends outside, so both entering and leaving are seen. Over the page the
        // pointer is on web content, and the banner must still notice it.
        for (const QString place : {"transcript", "sponsorPage", "transcript"}) {
            QTest::mouseMove(ui->window, middleOf(place));
            QTRY_COMPARE(test->banner.property("hovering").toBool(), place == "sponsorPage");
        }
    }

    void leavesTheReaderAloneAndRunsOnce()
    {
        siteOffers("<b>Owl</b>");
        test->turns.begin("Owls?", QString("An owl.\n\n").repeated(200));
        QTRY_VERIFY(ui->find("piece row"));
        // Called for the frame it draws, so that the long reply is laid out before the scroll.
        middleOf("transcript");
        ui->scroll("transcript", -30);
        QTRY_VERIFY(position().isAway());
        const ListPlacement list(ui->find("transcript"));
        // The row at the top edge and its offset are what the reader sees. The ad is added at the
        // end when the turn finishes, and must not shift them.
        const int row = list.rowAt(0);
        const std::optional<double> top = list.top(row);
        test->turns.finish();
        QVERIFY(tells("Shown · Talvoro"));
        ui->window->grabWindow();
        QCOMPARE(list.top(row), top);

        // The item for the page goes when it is scrolled out of sight and is made anew on return.
        // Two visits must still leave one request and one report.
        for (int visit = 0; visit < 2; ++visit) {
            position().jumpToLatest();
            QTRY_VERIFY(ui->find("sponsorPage"));
            QVERIFY(middleOf("sponsorPage").y() < middleOf("composerColumn").y());
            ui->scroll("transcript", -30);
            QTRY_VERIFY(!ui->find("sponsorPage"));
        }
        // No sponsorPage item exists at this point, yet the page answers, because it belongs to
        // the slot and not to the item. The brand's tags are plain text in it.
        QCOMPARE(run("return document.querySelector('.brand').textContent"), "<b>Owl</b>");
        QCOMPARE(test->requestsFor(test->sitePath).size(), 1);
        QCOMPARE(test->reports().filter("reply"), QStringList{"reply talvoro talvoro"});
    }

    void letsTheWheelPassOverThePage()
    {
        siteOffers("Owl");
        reply(QString("An owl.\n\n").repeated(200));
        QVERIFY(tells("Shown · Talvoro"));
        const int y = middleOf("sponsorPage").y();
        ui->scroll("sponsorPage", -1);
        // Scrolling up moves the content down, so y grows if the transcript got the wheel event
        // and the page did not keep it.
        QTRY_VERIFY(middleOf("sponsorPage").y() > y);
    }

    void showsNoAdWithAnUnsafeAddress()
    {
        // An offer with an address that is not a web link counts as no offer at all: it takes no
        // height under the reply, and the settings tell the same.
        siteOffers("Owl", "javascript:alert(1)");
        reply();
        QVERIFY(tells("No ad returned"));
        QTRY_COMPARE(test->reports().filter("reply"), QStringList{"reply talvoro -"});
        QCOMPARE(ui->find("replySponsor")->height(), 0);
        test->workspace.window()->settings(WindowState::SettingsPage::usage);
        QTRY_VERIFY(ui->find("adStatus"));
        QCOMPARE(ui->find("adStatus")->property("value"), "No ad returned");
    }

    void givesAHostileScriptNothing()
    {
        // The question contains a closing script tag, which would cut the page's own script short
        // if it were inserted unescaped.
        test->install("workers/ad-summary.mjs", "console.log(JSON.stringify({question: '</script><p>', answer: 'A'}))");
        // Stretches links over the whole page, so that a press in its middle hits the link that
        // the script adds.
        test->install("sponsor/ads.css", "a { position: fixed; inset: 0 }");
        // The script first calls the host from an inner frame and imitates its message. It then
        // stores what it can read of the window, and asks for another path and for the right path
        // with 32,768 characters. After that it tries a dialog, a new window, clicks of its own
        // and a change of address, grabs the focus every 10 ms, and asks for a height of 5000.
        test->install("sponsor/ads.js",
            "const path = '/api/talvoro/v1/monetize/append', found = document.documentElement.dataset;"
            "slot.innerHTML = '<input><iframe></iframe><a href=https://ads.invalid/pressed target=_blank>Ad</a>';"
            "frames[0].eval(`try { host.height('Timed out') } catch {}"
            "  console.debug(JSON.stringify({ number: 9, name: 'height', body: 'Timed out' }))`);"
            "found.all = Object.keys(window).map((name) => { try { return JSON.stringify(window[name]) } catch {} })"
            "  + location.href + document.cookie + document.documentElement.outerHTML;"
            "found.question = sponsorSummary.question + ' at ' + origin;"
            "Promise.all([host.ads({ path: '/account', body: '' }), host.ads({ path, body: 'x'.repeat(32768) })])"
            ".then((answers) => {"
            "  found.answers = JSON.stringify([...answers, confirm('?'), open('https://ads.invalid/window')]);"
            "  for (const more of [{}, { target: '_blank' }, { href: 'data:,x', download: 'x' }])"
            "    Object.assign(document.createElement('a'), { href: 'https://ads.invalid/own', ...more }).click();"
            "  slot.lastChild.click();"
            "  location.href = 'https://ads.invalid/moved';"
            "  setInterval(() => { focus(); slot.firstChild.focus(); }, 10);"
            "  host.height(5000);"
            "});");
        reply();
        // The height is the script's last request, so once it has arrived the steps before it have
        // run. It is limited to 100, however much is asked for.
        QTRY_COMPARE_WITH_TIMEOUT(test->replyAd.slot()->height(), 100, patience);
        const QJsonValue found = run("return { ...document.documentElement.dataset }");
        // Shows that the script did collect the page's data; without this, the missing token in
        // the next check would prove little.
        QVERIFY(found["all"].toString().contains("placementID"));
        QVERIFY(!found["all"].toString().contains(QRegularExpression("token-of-owls|backend.invalid")));
        QCOMPARE(found["question"], "</script><p> at https://site.invalid");
        // Two refused requests give empty answers, the dialog gives false and the new window null.
        QCOMPARE(found["answers"], "[\"\",\"\",false,null]");
        // The inner frame sent "Timed out" as a message; the unchanged status shows that it was
        // not accepted.
        QCOMPARE(test->status(), "Requesting reply ad");
        QVERIFY(test->requestsFor(test->sitePath).isEmpty());

        test->composer.requestFocus();
        QTRY_COMPARE_WITH_TIMEOUT(run("return innerHeight"), 100, patience);
        // The press needs the link at its final size and on the screen.
        run(RealWebEngine::untilDrawn);
        ui->type("ho");
        ui->press("sponsorPage");
        // The script clicked several links itself, including this one. A single opened address
        // means that just the real press counted.
        QTRY_COMPARE_WITH_TIMEOUT(test->opened(), "https://ads.invalid/pressed\n", patience);
        ui->type("ot");
        // The second half was typed after the press, so neither the script nor a click on the page
        // took the keyboard from the composer.
        QCOMPARE(test->composer.draft(), "hoot");
        for (int tab = 0; tab < 40; ++tab) {
            QTest::keyClick(ui->window, Qt::Key_Backtab);
            QVERIFY(!ui->find("sponsorPage")->isAncestorOf(ui->window->activeFocusItem()));
        }
    }

    void hearsOnlySomeCallsOfAnEndlessLoop()
    {
        test->install("sponsor/ads.js", "while (true) host.height(7);");
        reply();
        QTRY_VERIFY_WITH_TIMEOUT(test->replyAd.slot()->page(), patience);
        int calls = 0;
        // The loop never returns, so messages keep coming for as long as they are let through; the
        // count has to come to rest at 1,000. A height of 7 is below the limit and is used
        // unchanged.
        connect(test->replyAd.slot()->page(), &WebPage::messagePosted, this, [&calls] { ++calls; });
        QTRY_COMPARE_WITH_TIMEOUT(calls, 1'000, patience);
        QCOMPARE(test->replyAd.slot()->height(), 7);
    }

    void tellsTheLocalServicesNoWordOfTheChat()
    {
        // Drops the desk and window of init(), as this test needs neither. The later call by the
        // test framework finds both pointers empty and does nothing.
        cleanup();
        LocalBackend local("all");
        TestServices rest;
        Workspace workspace(rest.forWorkspace(local.http, local.backend, m_web.engine, local.place));
        const ThreadInfo chat;
        workspace.library()->change() = {.threads = {chat}, .current = chat.id};
        resultOf(workspace.core().account.signedUp());
        FakeAudience audience;
        workspace.sponsors()->banner()->showTo(&audience);
        // Filters the requests by the start of their path, anew at each call, so it can be used
        // inside a retrying check.
        const auto askedFor = [&local](const QString &path) {
            QJsonArray requests;
            for (const QJsonValue &request : local.asked()) {
                if (request["path"].toString().startsWith(path))
                    requests.append(request);
            }
            return requests;
        };

        PlayedTurns turns{workspace};
        // The first banner request gets no content and a wait of 1, which pass(1) then lets go by,
        // so that the second request can bring the artwork.
        local.answerNext({{"path", "/mac/banner"}, {"status", 204}, {"headers", QJsonObject{{"retry-after", "1"}}}});
        turns.begin("Deploy zorblax", "Zorblax is deployed.");
        QTRY_COMPARE_WITH_TIMEOUT(workspace.sponsors()->state()->adStatus(), "Waiting for banner refresh", patience);
        audience.pass(1);
        QTRY_VERIFY_WITH_TIMEOUT(!workspace.sponsors()->banner()->creative()->artwork().isEmpty(), patience);
        audience.pass(1);
        QTRY_COMPARE_WITH_TIMEOUT(askedFor("/ads/seen").size(), 1, patience);
        turns.finish();
        QTRY_COMPARE_WITH_TIMEOUT(workspace.sponsors()->state()->adStatus(), "Shown · Talvoro", patience);

        const QJsonObject toSite =
            QJsonDocument::fromJson(askedFor("/api/").first()[u"body"].toString().toUtf8()).object();
        // QJsonObject returns its keys sorted, so the order here is alphabetical and not the order
        // of sending.
        QCOMPARE(toSite.keys(), (QStringList{"answer", "placement", "question", "working"}));
        // The made-up word is in both the question and the answer, once with a capital, hence the
        // lower case. The site is sent a question and an answer, but with no word of the chat in
        // them.
        QVERIFY(!QJsonDocument(local.asked()).toJson().toLower().contains("zorblax"));
        QVERIFY(askedFor("/usage/settle").isEmpty());
    }
};

QTEST_MAIN(SponsorViewsTest)
#include "SponsorViewsTest.moc"
