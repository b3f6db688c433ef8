/*
 * Presses and types its way through a whole window over test services, then compares the items
 * found by object name with the state of the workspace. The window is built anew before each test
 * and each data row and destroyed afterwards, so the helpers work only in between. Some tests
 * enter through the buttons, others set the window state directly to start further in. What
 * appears or disappears with a delay is waited for.
 */
#include "tests/TestBrowser.h"
#include "tests/TestWindow.h"
#include "workspace/account/UserAccount.h"

using FooterMenu = WindowState::FooterMenu;
using SettingsPage = WindowState::SettingsPage;

/// The footer, its popups and the settings sheet in the real window.
class AccountViewsTest : public QObject
{
    Q_OBJECT

    std::optional<TestWindow> ui;

    WindowState &shown() { return *ui->workspace.window(); }
    void key(const char *keys) { QTest::keySequence(ui->window, QKeySequence(keys)); }
    // A missing item gives an empty text, so that a comparison fails where a null pointer would
    // crash.
    QString textOf(const QString &name) { return ui->find(name) ? ui->find(name)->property("text").toString() : ""; }
    bool composerHasFocus() { return ui->window->activeFocusItem() == ui->find("message"); }
    // Counts the requests since this window was built, by path alone.
    qsizetype refreshes()
    {
        return std::ranges::count(ui->services.http.requests, "/account", [](auto &call) { return call.url.path(); });
    }
    // Puts the account straight into the library, past any login page, and waits until the
    // workspace has taken it up.
    void beSignedIn()
    {
        ui->workspace.library()->change().account = Account{.token = "ada", .plan = "free", .google = true};
        QTRY_VERIFY(ui->workspace.account()->isSignedIn());
    }

private slots:
    void init()
    {
        ui.emplace();
        // Key presses and the active focus item depend on the window being active.
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
    }
    void cleanup() { ui.reset(); }

    void theFooterOpensSwitchesAndClosesItsPopups()
    {
        beSignedIn();
        // One used of four is what the popup must later show as "3 of 4 left".
        ui->services.http.answers["/account"] = {
            200, {}, "{\"plan\": \"free\", \"usage\": {\"used\": 1, \"limit\": 4}}"};
        ui->press("accountButton");
        QVERIFY(ui->find("popup Sign out") && !ui->find("popup Sign in with Apple"));
        // Opening the profile menu asks the server for nothing; the usage figures are fetched for
        // the ring's popup.
        QCOMPARE(refreshes(), 0);
        // A single press both closes the profile menu and opens the usage popup.
        ui->press("usageRing");
        QTRY_VERIFY(ui->find("Requests: 3 of 4 left") && !ui->find("popup Sign out"));
        ui->press("usageRing");
        QTRY_VERIFY(!ui->find("manageUsage"));
        QVERIFY(composerHasFocus());

        // The press on the sidebar entry may only close the popup, not open the automations too.
        // Hiding the sidebar comes last, as nothing shows it again for a further round.
        const QList<std::function<void()>> waysToClose{
            [this] { key("Escape"); },
            [this] { ui->press("sidebarAutomations"); },
            [this] { shown().setSidebar(false); },
        };
        for (const auto &close : waysToClose) {
            ui->press("accountButton");
            QCOMPARE(shown().footerMenu(), FooterMenu::profile);
            close();
            QTRY_VERIFY(!ui->find("popup Profile"));
            QVERIFY(!shown().showingAutomations() && !ui->isPopupOpen());
        }
    }

    void theKeysStayInsideAPopup()
    {
        const auto focusAfter = [this](const char *keys) {
            key(keys);
            return ui->window->activeFocusItem()->objectName();
        };
        beSignedIn();
        ui->press("accountButton");
        // Going up from the freshly opened menu reaches the last entry, and Tab wraps round to the
        // first.
        QCOMPARE(focusAfter("Up"), "popup Sign out");
        QCOMPARE(focusAfter("Tab"), "popup Profile");
        // Signing out is barred during a turn, so going back from the first entry passes over
        // "Sign out" and lands on "Help".
        ui->workspace.turn()->setStatus("Working");
        QCOMPARE(focusAfter("Shift+Backtab"), "popup Help");
        ui->press("usageRing");
        QTRY_VERIFY(!ui->find("popup Help"));
        QCOMPARE(focusAfter("Down"), "manageUsage");
        // With a single place to stop, Tab has to come back to it and not leave the popup.
        QCOMPARE(focusAfter("Tab"), "manageUsage");
        key("Escape");
        // Escape belongs to the popup here and must not stop the running turn as well.
        QVERIFY(shown().footerMenu() == FooterMenu::none && ui->workspace.turn()->isRunning());
    }

    // Each row lists the buttons to press in order and the title they lead to. No row signs in
    // first, so all of them run as a guest.
    void eachWayLeadsToItsPage_data()
    {
        QTest::addColumn<QStringList>("buttons");
        QTest::addColumn<QString>("title");
        QTest::newRow("Google") << QStringList{"accountButton", "popup Sign in with Google"} << "Profile";
        QTest::newRow("help") << QStringList{"accountButton", "popup Help"} << "Help";
        QTest::newRow("ring") << QStringList{"usageRing", "manageUsage"} << "Usage";
        QTest::newRow("composer") << QStringList{"plusButton", "showUsage"} << "Usage";
        QTest::newRow("menu") << QStringList{"windowMenu", "Account settings…"} << "General";
        QTest::newRow("guest") << QStringList{"usageRing", "manageUsage", "signInOrCreate"} << "Profile";
    }
    void eachWayLeadsToItsPage()
    {
        QFETCH(QStringList, buttons);
        for (const QString &button : buttons)
            ui->press(button);
        QTEST(textOf("settingsTitle"), "title");
        key("Escape");
        QVERIFY(!shown().showAccount());
        QTRY_VERIFY(composerHasFocus() && !ui->find("settingsTitle"));
    }

    void theSheetRefreshesOnceAndKeepsKeysFromTheWindow()
    {
        beSignedIn();
        ui->press("accountButton");
        key("Ctrl+,");
        ui->press("alphabeticalChats");
        QVERIFY(ui->workspace.preferences()->alphabeticalChats());
        ui->press("settings Usage");
        // No answer was prepared for the account request, so the page has no figures to show.
        QCOMPARE(textOf("usageSummary"), "Account usage unavailable");
        // Even when the composer asks for focus behind the sheet, the letter must not reach its
        // draft, nor the shortcut hide the sidebar.
        ui->workspace.composer()->requestFocus();
        ui->type("x");
        key("Ctrl+Alt+S");
        QVERIFY(shown().sidebar() && ui->workspace.composer()->draft().isEmpty());
        ui->press("backToApp");
        QVERIFY(!shown().showAccount());
        // Opening the sheet and changing its page together cost one request.
        QCOMPARE(refreshes(), 1);
    }

    void signsOutOnlyBetweenTurns()
    {
        beSignedIn();
        shown().settings(SettingsPage::profile);
        // A running turn disables the button and explains why; stopping the turn must enable it
        // again without reopening the page.
        ui->workspace.turn()->setStatus("Working");
        QVERIFY(ui->find("runNotice") && !ui->find("signOut")->isEnabled());
        ui->workspace.turn()->stop();
        ui->press("signOut");
        QTRY_VERIFY(ui->find("signInWithApple") && !ui->find("signOut"));
    }

    void aLinkOpensTheSiteOrSaysThatItCannot()
    {
        TestBrowser browser;
        browser.thenRuns("exit 3");
        shown().settings(SettingsPage::help);
        ui->press("Privacy policy");
        QCOMPARE(browser.opened(), QUrl("https://site.invalid/privacy#mac"));
        QTRY_VERIFY(ui->find("settingsNotice"));
    }

    void theTokensTakeRoomFromTheFirstReplyOn()
    {
        shown().settings(SettingsPage::usage);
        QVERIFY(!ui->find("tokenSummary"));
        // The page is already open when the tokens arrive. The height is checked because an item
        // can exist and still take no room.
        ui->services.tokens.add({.input = 1'000'000, .output = 100'000, .cached = 400'000});
        QTRY_VERIFY(ui->find("tokenSummary") && ui->find("tokenSummary")->height() > 40);
    }
};

QTEST_MAIN(AccountViewsTest)
#include "AccountViewsTest.moc"
