/*
 * Runs Apple sign-in in a real web engine, against the local backend's practice page or a small
 * HTTPS server that takes Apple's place. A test first sets the address and the certificate, then
 * starts an attempt with showsPage, and acts on the page by script or key. The outcome is read
 * from the workspace's account and error text and from what the window still shows. One engine
 * serves all tests, while the desk around it is made anew for each.
 */
#include "tests/HttpsServer.h"
#include "tests/LocalBackend.h"
#include "tests/RealWebEngine.h"
#include "tests/resultOf.h"
#include "tests/TestServices.h"
#include "tests/WindowOver.h"
#include "workspace/account/UserAccount.h"
#include "workspace/Workspace.h"

#include <QSignalSpy>
#include <QUrlQuery>

// In milliseconds. It is an upper bound; a wait ends as soon as its condition holds.
static constexpr int patience = 60'000;

/// The real window over a workspace with real pages and the local backend.
struct AppleDesk
{
    TestFolder data;
    LocalBackend local;
    TestServices services;
    BackendSettings settings = local.place;
    Workspace workspace{services.forWorkspace(local.http, local.backend, settings)};
    SignIn &signIn = *workspace.account()->signIn();
    WindowOver ui{workspace};
};

class AppleSheetTest : public QObject
{
    Q_OBJECT

    RealWebEngine m_web;
    std::optional<AppleDesk> test;

    // Looked up afresh on each call, because the page disappears with its attempt. Null means that
    // no attempt is showing a page.
    WebPage *page() { return test->signIn.apple() ? qobject_cast<WebPage *>(test->signIn.apple()->page()) : nullptr; }
    QString error() { return test->workspace.window()->error(); }
    // Starts an attempt and waits until its page is either gone or loaded. An empty address counts
    // as unfinished, since a page that has not begun to load is not loading either. False means
    // that the attempt ended or the time ran out.
    bool showsPage()
    {
        test->signIn.startAppleLogin();
        const auto hasEnded = [this] { return !page() || (!page()->url().isEmpty() && !page()->isLoading()); };
        return QTest::qWaitFor(hasEnded, patience) && page();
    }
    /// The page may be gone before it could answer.
    void runLater(const QString &script) { problemOf(page()->evaluate("setTimeout(() => {" + script + "})")); }
    void standInForApple(const HttpsServer &server)
    {
        test->settings.appleAuthorization = server.address().replace("127.0.0.1", "localhost") + "/auth/authorize";
    }
    void trust(const HttpsServer &server)
    {
        qputenv("BRINDLARK_BACKEND_CERTIFICATE", test->data.write("trusted.pem", server.pem()).toUtf8());
    }
    // The input covers the whole page, so a press anywhere puts the keyboard focus inside the web
    // content. Max-Age makes the cookie one that could outlast the page.
    static QByteArray pageWithCookie()
    {
        return "HTTP/1.1 200 OK\r\nContent-Type: text/html\r\nSet-Cookie: who=ada; Max-Age=999\r\n"
               "Connection: close\r\n\r\nApple<input style='position: fixed; inset: 0; height: 100%; width: 100%'>";
    }

private slots:
    void init()
    {
        test.emplace();
        qputenv("XDG_DATA_HOME", test->data.path().toUtf8());
        // Without this the workspace would get no real pages from its test services.
        test->services.web.real = &m_web.engine;
        QVERIFY(QTest::qWaitForWindowActive(test->ui.window));
    }
    void cleanup() { test.reset(); }

    void signsInOnThePracticePage()
    {
        QVERIFY(showsPage());
        QVERIFY(!page()->url().toString().contains(test->settings.address.path()));
        // Becomes null when the item is destroyed, which lets the last check tell a deleted view
        // from a hidden one.
        const QPointer<QQuickItem> view = page()->item();
        runLater("document.querySelector('[value=continue]').click()");
        QTRY_COMPARE_WITH_TIMEOUT(test->workspace.account()->accountLabel(), "Apple account", patience);
        QTRY_COMPARE_WITH_TIMEOUT(test->workspace.account()->allowance()->percentLeft(), "100% left", patience);
        QTRY_VERIFY(!view && !test->ui.find("backToApp"));
    }

    void anyOtherWayOutEndsTheAttempt_data()
    {
        QTest::addColumn<QString>("destination");
        // Each row breaks one thing: the right state but in the query, the right place but a state
        // with an extra 0, and an address that belongs to another server.
        QTest::newRow("in the query") << "https://127.0.0.1/?id_token=practice&state=STATE";
        QTest::newRow("another state") << "https://127.0.0.1/#id_token=practice&state=STATE0";
        QTest::newRow("foreign page") << "FOREIGN";
    }
    void anyOtherWayOutEndsTheAttempt()
    {
        QFETCH(QString, destination);
        const HttpServer foreign;
        QVERIFY(showsPage());
        // The state differs between attempts, so it is read from the open page and put into the
        // destination.
        destination.replace("STATE", QUrlQuery(page()->url()).queryItemValue("state"));
        runLater("location = '" + destination.replace("FOREIGN", foreign.address()) + "'");
        QTRY_COMPARE_WITH_TIMEOUT(error(), "Apple sign-in didn’t finish. Please try again.", patience);
        QTRY_VERIFY(test->ui.find("signInError") && !test->ui.find("applePage"));
        // The foreign server must not even be asked: the navigation has to be stopped before it
        // leaves.
        QVERIFY(foreign.requests.join().isEmpty());
    }

    void onlyThisPageTrustsOnlyTheOneCertificate()
    {
        const HttpsServer apple(pageWithCookie());
        standInForApple(apple);
        // The same server is refused before its certificate is trusted and accepted afterwards, so
        // the certificate alone makes the difference.
        QVERIFY(!showsPage());
        QCOMPARE(error(), "Couldn’t connect to Apple. Try again.");

        trust(apple);
        QVERIFY(showsPage());
        QCOMPARE(error(), "");
        // This page shares the engine and allows every navigation, so its failure shows that the
        // trust does not extend beyond the sign-in page.
        WebPage other(m_web.engine, [](const WebNavigation &) { return true; });
        const QSignalSpy failures(&other, &WebPage::failed);
        other.load(test->settings.appleAuthorization);
        QTRY_COMPARE_WITH_TIMEOUT(failures.size(), 1, patience);
    }

    void anAnswerWithoutPageEndsTheAttempt()
    {
        // A 204 leaves the page without a document. The certificate is trusted, so that the
        // missing page is the only reason to fail.
        const HttpsServer apple("HTTP/1.1 204 No Content\r\nConnection: close\r\n\r\n");
        standInForApple(apple);
        trust(apple);
        QVERIFY(!showsPage());
        QCOMPARE(error(), "Couldn’t connect to Apple. Try again.");
    }

    void escapeClosesOnlyThisSheetAndItsCookiesGo()
    {
        const HttpsServer apple(pageWithCookie());
        standInForApple(apple);
        trust(apple);
        // The second round is needed to see whether the cookie of the first one is sent again.
        for (int attempt = 0; attempt < 2; ++attempt) {
            QVERIFY(showsPage());
            QCOMPARE(resultOf(page()->evaluate("return document.cookie")).toString(), "who=ada");
            // The press below needs a page that is already on the screen.
            resultOf(page()->evaluate(RealWebEngine::untilDrawn));
            // Moves the focus into the page, so that Escape has to work from inside the web
            // content.
            test->ui.press("applePage");
            QTest::keyClick(test->ui.window, Qt::Key_Escape);
            QTRY_VERIFY_WITH_TIMEOUT(!page() && !test->ui.find("applePage"), patience);
            QVERIFY(test->workspace.window()->showAccount());
        }
        // Covers the requests of both rounds. The cookie was readable in each page, yet none of it
        // went back to the server.
        QVERIFY(!apple.requests.join().contains("who=ada"));
        QCOMPARE(error(), "");
        // With the sheet gone, the next Escape closes the settings behind it.
        QTest::keyClick(test->ui.window, Qt::Key_Escape);
        QVERIFY(!test->workspace.window()->showAccount());
    }
};

QTEST_MAIN(AppleSheetTest)
#include "AppleSheetTest.moc"
