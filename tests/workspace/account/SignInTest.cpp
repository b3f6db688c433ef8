#include "tests/resultOf.h"
#include "tests/TestBrowser.h"
#include "tests/TestServices.h"
#include "workspace/account/UserAccount.h"
#include "workspace/Workspace.h"

#include <QJsonDocument>
#include <QSignalSpy>
#include <QTcpSocket>
#include <QUrlQuery>

using namespace std::chrono_literals;

/// A workspace whose user signs in without a page or a browser.
struct SignInDesk
{
    TestFolder data;
    TestBrowser browser;
    TestServices services;
    Workspace workspace{services.forWorkspace()};
    UserAccount &account = *workspace.account();
    SignIn &signIn = *account.signIn();
    WindowState &window = *workspace.window();
    const Library &library = workspace.library()->content();

    SignInDesk() { qputenv("XDG_DATA_HOME", data.path().toUtf8()); }

    void answer(const QString &path, const QJsonObject &json, int status = 200)
    {
        services.http.answers[path] = {status, {}, QJsonDocument(json).toJson()};
    }
    void beGuest() { workspace.library()->change().account = Account{.token = "guest", .plan = "guest"}; }
    void confirmApple()
    {
        signIn.startAppleLogin();
        FakeWebView *page = services.web.views.last();
        const QString state = QUrlQuery(page->loads.first()).queryItemValue("state");
        page->navigate({QUrl("https://site.invalid/#id_token=t&state=" + state)});
    }
    /// Gives the address to which the browser would come back with a code.
    QUrl beginGoogle()
    {
        window.settings(WindowState::SettingsPage::profile);
        signIn.startGoogleLogin();
        const QUrlQuery asked(browser.opened());
        return asked.queryItemValue("redirect_uri", QUrl::FullyDecoded) +
               "?code=c&state=" + asked.queryItemValue("state");
    }
    bool hasEnded()
    {
        return QTest::qWaitFor([this] { return !signIn.authenticating(); }, 30'000);
    }
};

class SignInTest : public QObject
{
    Q_OBJECT

    std::optional<SignInDesk> test;

    static bool isListening(const QUrl &address)
    {
        QTcpSocket socket;
        socket.connectToHost(address.host(), address.port());
        return socket.waitForConnected();
    }

private slots:
    void init()
    {
        test.emplace();
        test->answer("/login", {{"token", "apple"}, {"plan", "free"}, {"apple", false}});
        test->answer("/login/google", {{"client_id", "c"}, {"token", "google"}, {"plan", "free"}});
        test->answer("/account", {{"plan", "free"}, {"usage", QJsonObject{{"used", 1}, {"limit", 4}}}});
    }
    void cleanup() { test.reset(); }

    void keepsTheFirstGuestThroughBothProviders()
    {
        test->beGuest();
        test->workspace.library()->change().scheduled.append({.owner = "guest"});
        const QSignalSpy switches(&test->account, &UserAccount::switched);
        test->confirmApple();
        QVERIFY(test->hasEnded());
        QTRY_COMPARE(test->account.accountLabel(), "Apple account");
        QVERIFY(!test->window.showAccount());
        QCOMPARE(test->window.notice(), "Your automations pause until you resume them");

        NetworkHttp network;
        resultOf(network.send({test->beginGoogle()}));
        QVERIFY(test->hasEnded());
        QTRY_COMPARE(test->account.accountLabel(), "Google account");
        // The sheet has closed, which must not end the refresh.
        QVERIFY(!test->window.showAccount());
        QTRY_COMPARE(test->account.allowance()->percentLeft(), "75% left");
        QCOMPARE(test->library.account->token, "google");

        test->account.signOut();
        QCOMPARE(test->library.account->token, "guest");
        QTRY_COMPARE(test->account.accountLabel(), "Sign in");
        QCOMPARE(switches.size(), 3);
        QCOMPARE(test->window.error(), "");
    }

    void theFirstAccountOwnsWhatWasPlanned()
    {
        test->workspace.library()->change().scheduled.append(ScheduledTask());
        test->confirmApple();
        QVERIFY(test->hasEnded());
        QVERIFY(test->library.account && !test->library.previousID);
        QCOMPARE(test->library.scheduled.first().owner, test->workspace.core().account.automationOwner());
        QCOMPARE(test->window.notice(), "");
    }

    void aFailureLeavesTheAccountAlone()
    {
        test->beGuest();
        test->services.keys.isLocked = true;
        test->confirmApple();
        QVERIFY(test->hasEnded());
        QCOMPARE(test->window.error(), "Unlock your keyring to access Brindlark.");
        QCOMPARE(test->library.account->token, "guest");

        test->services.keys.isLocked = false;
        test->answer("/login", {}, 401);
        test->confirmApple();
        QVERIFY(test->hasEnded());
        QCOMPARE(test->window.error(), "Sign-in expired. Please try again.");
        QCOMPARE(test->library.account->token, "guest");
        QVERIFY(test->window.showAccount());
    }

    void waitsForATurnButEndsOneThatBeganMeanwhile()
    {
        test->workspace.turn()->setStatus("Working");
        test->signIn.startGoogleLogin();
        test->signIn.startAppleLogin();
        QVERIFY(!test->signIn.authenticating() && !test->signIn.apple());

        test->workspace.turn()->stop();
        test->confirmApple();
        test->workspace.turn()->setStatus("Working");
        QVERIFY(test->hasEnded());
        QVERIFY(!test->workspace.turn()->isRunning());
    }

    void givingUpClosesThePortAtOnce()
    {
        const QUrl first = test->beginGoogle();
        QVERIFY(isListening(first));
        test->signIn.cancelGoogleLogin();
        QVERIFY(!isListening(first));

        const QUrl second = test->beginGoogle();
        QVERIFY(isListening(second));
        test->window.setShowAccount(false);
        QVERIFY(!isListening(second));
        QVERIFY(test->signIn.isPossible());
        QCOMPARE(test->window.error(), "");

        // And so does the end of the program.
        QVERIFY(isListening(test->beginGoogle()));
    }

    void applesCredentialIsRedeemedOnceAlsoWhenTheSheetCloses()
    {
        test->confirmApple();
        test->services.web.views.last()->navigate({QUrl("https://other.invalid/")});
        test->window.setShowAccount(false);
        QVERIFY(test->hasEnded());
        QCOMPARE(test->library.account->token, "apple");
        QCOMPARE(test->window.error(), "");
        QTRY_VERIFY(!test->services.web.views.last());
    }

    void usageThatComesForTheFormerAccountIsDropped()
    {
        test->confirmApple();
        QTRY_VERIFY(test->account.allowance()->hasBalance());
        test->workspace.library()->change().previousID = Account{.token = "guest", .plan = "guest"};
        bool hasAnswer = false;
        const auto refreshLikeATurn = [](SignInDesk *desk, bool *hasAnswer) -> Task<> {
            co_await desk->workspace.core().account.refresh(*desk->library.account);
            *hasAnswer = true;
        };
        Scope turn(test->window);
        turn.start(refreshLikeATurn(&*test, &hasAnswer));
        // The guest's own answer never comes.
        test->services.http.time = 1h;
        test->account.signOut();
        QTRY_VERIFY(hasAnswer);
        QCOMPARE(*test->library.account, (Account{.token = "guest", .plan = "guest"}));
    }
};

QTEST_GUILESS_MAIN(SignInTest)
#include "SignInTest.moc"
