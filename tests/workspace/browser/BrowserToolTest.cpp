#include "tests/workspace/tools/ToolTurn.h"
#include "workspace/tabs/RightPane.h"

using namespace Qt::StringLiterals;

/// A turn on the screen, beside pages without an engine.
class BrowsingTurn : public ToolTurn
{
public:
    RightPane &pane = *workspace.pane();

    FakeWebView &openPage(const QString &address = u"https://example.test/owls"_s)
    {
        pane.openBrowser(QUrl(address));
        waitForPage();
        FakeWebView &view = *services.web.views.last();
        view.answer = [this, address](const QString &, const QJsonObject &arguments) {
            actions += arguments.contains("a");
            return QJsonObject{{"value", arguments.contains("a") ? "Done." : address}};
        };
        return view;
    }
    void waitForPage() { QTRY_VERIFY(!pane.tab()->page()->isLoading()); }

    /// The card that the user allows, then the answer.
    QString allowed(const QString &arguments)
    {
        Pending pending(call("browser", arguments));
        const QString shown = card();
        approve();
        return shown + "\n→ " + pending.outcome();
    }

    /// How often a page was given the model's arguments.
    int actions = 0;
};

using Disturbance = void (*)(BrowsingTurn &, FakeWebView &);

class BrowserToolTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
    }

    void showsNoCardForWhatCannotBeDone()
    {
        BrowsingTurn test;
        QVERIFY(test.begin());
        const auto refusal = [](const QString &sentence) { return "\n→ Problem: " + sentence; };
        const QString noAddress = refusal("Enter an HTTPS documentation URL or HTTP(S) browser URL.");
        const QString noPage = refusal("Open a page and wait for navigation to finish.");
        QCOMPARE(test.allowed("{'action': 'Read'}"), refusal("Unsupported browser action."));
        QCOMPARE(test.allowed("{'action': 'open', 'url': 'file:///etc/passwd'}"), noAddress);
        QCOMPARE(test.allowed("{'action': 'open', 'url': 'example.test\\n'}"), noAddress);
        QCOMPARE(test.allowed("{'action': 'switch'}"), refusal("Unknown tab."));
        QCOMPARE(test.allowed("{'action': 'read'}"), noPage);

        FakeWebView &view = test.openPage();
        test.pane.newTab();
        QCOMPARE(test.allowed("{'action': 'close'}"), noPage);
        test.pane.cycleTab(1);
        test.pane.toggleRightPane();
        QCOMPARE(test.allowed("{'action': 'screenshot'}"), noPage);
        test.pane.toggleRightPane();
        view.reload(false);
        QCOMPARE(test.allowed("{'action': 'click'}"), noPage);
    }

    void opensListsAndSwitchesTabs()
    {
        BrowsingTurn test;
        QVERIFY(test.begin());
        QCOMPARE(test.allowed("{'action': 'open', 'url': 'localhost:3000/é'}"),
            "Open in a new browser tab\nhttp://localhost:3000/%C3%A9\n→ Opening. Read the tab after navigation.");
        test.waitForPage();
        WebTab *first = test.pane.tab();
        test.pane.newTab();
        test.openPage().setTitle("Owls");
        const auto idOf = [](const WebTab *tab) { return tab->id().toString(QUuid::WithoutBraces).toUpper(); };
        QCOMPARE(test.allowed("{'action': 'tabs'}").section("→ ", 1),
            idOf(first) + " Untitled\n" + idOf(test.pane.tab()) + " Owls");

        const QString toFirst = "{'action': 'switch', 'id': '" + idOf(first) + "'}";
        test.pane.toggleRightPane();
        QCOMPARE(test.allowed(toFirst), "Switch tab\nUntitled\n→ Switched.");
        QVERIFY(test.pane.shows(first));

        Pending tooLate(test.call("browser", toFirst));
        test.pane.closeTab(first);
        test.approve();
        QCOMPARE(tooLate.outcome(), "Problem: Tab closed.");

        const QString entry = test.project.write("index.html");
        QCOMPARE(test.allowed("{'action': 'preview'}"), "Open local preview\n" + QDir(test.project.path()).dirName() +
                                                            "\n→ Preview requested. Read the tab to verify.");
        QCOMPARE(test.pane.tab()->site(), entry);
    }

    void saysWhatItWillDoToWhichPage()
    {
        BrowsingTurn test;
        QVERIFY(test.begin());
        FakeWebView &view = test.openPage();
        QCOMPARE(test.allowed("{'selector': 'a[href$=/]', 'action': 'click'}"),
            "Browser · click\nhttps://example.test/owls\n{\"action\":\"click\",\"selector\":\"a[href$=/]\"}\n"
            "Page content may be shared with the model.\n→ Done.");
        QVERIFY(test.allowed("{'action': 'screenshot'}")
                .endsWith("}\nSend visible pixels to the model.\n→ Problem: No screenshot available."));

        Pending declined(test.call("browser", "{'action': 'click'}"));
        test.prompts.toolPrompt()->decline();
        QVERIFY(declined.outcome().startsWith("Problem: Declined"));
        QCOMPARE(test.actions, 1);

        test.workspace.core().computer.enable();
        QCOMPARE(test.allowed("{'action': 'reload'}"), "\n→ Navigation requested.");
        QCOMPARE(view.loads.size(), 2);
        test.waitForPage();
        QCOMPARE(test.allowed("{'action': 'close'}"), "\n→ Navigation requested.");
        QVERIFY(!test.pane.tab());
    }

    void actsOnlyOnThePageThatWasAllowed_data()
    {
        QTest::addColumn<Disturbance>("disturb");
        QTest::newRow("it has moved on") << +[](BrowsingTurn &test, FakeWebView &view) {
            view.navigate({QUrl("https://example.test/bats")});
            test.waitForPage();
        };
        QTest::newRow("it has moved on, and not said so yet") << +[](BrowsingTurn &, FakeWebView &view) {
            view.answer = [](const QString &, const QJsonObject &) {
                return QJsonObject{{"value", "https://a.test/"}};
            };
        };
        QTest::newRow("it loads") << +[](BrowsingTurn &, FakeWebView &view) {
            view.holdsLoads = true;
            view.reload(false);
        };
        QTest::newRow("another tab has the same address")
            << +[](BrowsingTurn &test, FakeWebView &) { test.openPage(); };
        QTest::newRow("it is closed") << +[](BrowsingTurn &test, FakeWebView &) {
            test.pane.closeTab(test.pane.tab());
        };
        QTest::newRow("it is hidden") << +[](BrowsingTurn &test, FakeWebView &) { test.pane.toggleRightPane(); };
    }
    void actsOnlyOnThePageThatWasAllowed()
    {
        QFETCH(Disturbance, disturb);
        BrowsingTurn test;
        QVERIFY(test.begin());
        FakeWebView &view = test.openPage();
        Pending click(test.call("browser", "{'action': 'click'}"));
        disturb(test, view);
        test.approve();
        QCOMPARE(click.outcome(), "Problem: Page changed.");
        QCOMPARE(test.actions, 0);
    }

    void sharesNothingThatArrivesAfterTheUserHasLeftTheTab()
    {
        BrowsingTurn test;
        QVERIFY(test.begin());
        FakeWebView &view = test.openPage();
        view.answer = [&, answer = view.answer](const QString &body, const QJsonObject &arguments) {
            if (arguments.contains("a"))
                test.pane.newTab();
            return answer(body, arguments);
        };
        QVERIFY(test.allowed("{'action': 'read'}").endsWith("→ Problem: Tab changed."));
    }
};

QTEST_GUILESS_MAIN(BrowserToolTest)
#include "BrowserToolTest.moc"
