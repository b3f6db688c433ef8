/*
 * Exercises WebPage with a real web engine in a visible window, against local servers whose
 * answers each test writes. ShownPage joins server, window and page: it notes every signal as a
 * word in events, every navigation the page asks leave for in asked, and the address of the last
 * load that failed or gave nothing in missed. Tests open or show a page, act on it by script,
 * mouse or keys, and compare those records. All share one engine, and the first test has to run
 * before another page loads it.
 */
#include "platform/Resources.h"
#include "platform/WebPage.h"
#include "tests/HttpsServer.h"
#include "tests/RealWebEngine.h"
#include "tests/resultOf.h"
#include "tests/SiteServer.h"

#include <QDesktopServices>
#include <QDir>
#include <QJsonArray>
#include <QMimeData>
#include <QQmlEngine>
#include <QQuickItem>
#include <QQuickWindow>
#include <QSignalSpy>
#include <QStandardPaths>
#include <QTest>

#include <csignal>

using namespace std::chrono_literals;
using Link = WebNavigation::Link;
using Target = WebNavigation::Target;

// In milliseconds, and well above the usual 5 seconds of the QTRY macros, for steps that wait on
// the engine's own processes.
static constexpr int patience = 60'000;

/// A page in a window, which may go anywhere on the web.
class ShownPage : public QObject
{
public:
    // The order of the members matters: the page comes last, so it is destroyed first, while the
    // server, the window and the records its callbacks write to still exist.
    SiteServer site;
    QQuickWindow window;
    QList<WebNavigation> asked;
    /// "started", "committed", "finished" and the sentences of failures.
    QStringList events;
    QUrl missed;
    WebPage page;

    explicit ShownPage(WebEngine &engine, WebTimeouts timeouts = {})
        : page(engine, std::bind_front(&ShownPage::allows, this), timeouts)
    {
        window.resize(400, 300);
        window.show();
        // The page can change its item, so each new one is given the window's size and put into
        // the window; otherwise it would stay unseen and get no input.
        connect(&page, &WebPage::itemChanged, this, [this] {
            page.item()->setSize(window.size());
            page.item()->setParentItem(window.contentItem());
        });
        connect(&page, &WebPage::started, this, [this] { events << "started"; });
        connect(&page, &WebPage::committed, this, [this] { events << "committed"; });
        connect(&page, &WebPage::finished, this, [this] { events << "finished"; });
        connect(&page, &WebPage::failed, this, [this](const QUrl &url, const QString &sentence) {
            events << sentence;
            missed = url;
        });
        connect(&page, &WebPage::gaveNothing, this, [this](const QUrl &url) {
            events << "nothing";
            missed = url;
        });
        connect(&page, &WebPage::refusedDownload, this, [this] { events << "download"; });
    }

    bool settles()
    {
        // True at once if nothing is loading. After a click on a link, wait for the new address
        // first, since the load may not have begun.
        return QTest::qWaitFor([this] { return !page.isLoading(); }, patience);
    }
    bool open(const QUrl &url)
    {
        // Clearing first leaves just the events of this load. The result tells that loading has
        // ended, not that it succeeded; for that, look at the events.
        events.clear();
        page.load(url);
        return settles();
    }
    /// What has the class "all" fills the window.
    bool show(const QByteArray &html)
    {
        site.pages["/"] =
            "<!doctype html><style>.all { position: fixed; inset: 0; width: 100%; height: 100%; border: 0 }"
            "</style><p>Owls</p>" +
            html;
        const bool isShown = open(site.url("/"));
        // Forgets the navigation that opened the page, so that a test counts just what its own
        // deed brings about.
        asked.clear();
        return isShown;
    }
    QJsonValue run(const QString &body) { return resultOf(page.evaluate(body)); }
    void click(Qt::MouseButton button = Qt::LeftButton, Qt::KeyboardModifiers keys = {})
    {
        // A click finds its target by what has been drawn, so it waits for that. The point is the
        // middle of the 400 by 300 window, which an element with the class "all" covers.
        run(RealWebEngine::untilDrawn);
        QTest::mouseClick(&window, button, keys, {200, 150});
    }
    void pressReturnOnLink()
    {
        // The item needs the window's focus before the focus inside the page can receive the key.
        page.item()->forceActiveFocus();
        run("document.links[0].focus()");
        run(RealWebEngine::untilDrawn);
        QTest::keyClick(&window, Qt::Key_Return);
    }

private:
    bool allows(const WebNavigation &navigation)
    {
        // Notes the question before it is answered, so refused navigations are recorded too. Inner
        // frames may go anywhere; other targets need an address whose scheme starts with "http".
        asked.append(navigation);
        return navigation.target == Target::innerFrame || navigation.url.scheme().startsWith("http");
    }
};

class WebEngineTest : public QObject
{
    Q_OBJECT

    const QTemporaryDir m_package;
    /// A copy for this test, which may replace it.
    const QString m_library = installLibrary(m_package);
    // Comes after the library's path, because setting that up also points the program to the
    // copied resources, and the engine has to start with these.
    RealWebEngine m_web;
    // Collects addresses that were handed to the desktop; the tests expect it to stay empty.
    QList<QUrl> m_startedPrograms;

    static QString installLibrary(const QTemporaryDir &package)
    {
        // The helper's path is taken before the variable is set, so the copy comes from where the
        // resources were until then.
        const QString name = "web/libbrindlark-web.so", copy = package.filePath(name);
        QDir(package.path()).mkdir("web");
        QFile::copy(Resources::helper(name), copy);
        qputenv("BRINDLARK_RESOURCES", QFile::encodeName(package.path()));
        return copy;
    }

    static bool isEngineLoaded()
    {
        // Linux lists here the files mapped into the process, loaded libraries among them. If the
        // list cannot be read, the answer is false.
        QFile maps("/proc/self/maps");
        return maps.open(QFile::ReadOnly) && maps.readAll().contains("Qt6WebEngine");
    }

public slots:
    // QDesktopServices calls this by name, so it has to remain a slot with a QUrl argument.
    void startProgram(const QUrl &url) { m_startedPrograms.append(url); }

private slots:
    void initTestCase() { QDesktopServices::setUrlHandler("mailto", this, "startProgram"); }
    void cleanupTestCase() { QDesktopServices::unsetUrlHandler("mailto"); }

    // Qt Test runs the slots in their order of declaration. This one must stay first, since the
    // engine remains loaded once a page has been shown.
    void isLoadedForTheFirstPage()
    {
        // As an update does while the program runs.
        QVERIFY(QFile::remove(m_library));
        // An empty file now lies at the library's path and could not be loaded. The page can
        // appear only if the program still uses what was there before.
        QFile newer(m_library);
        QVERIFY(newer.open(QFile::WriteOnly));
        newer.close();

        ShownPage shown(m_web.engine);
        // Making a page is not enough to load the engine; that happens with the first load.
        QVERIFY(!isEngineLoaded());
        const QString cache = m_web.folder.filePath("Browser/Cache");
        // A leftover in the cache folder, which has to be gone after the first page.
        QVERIFY(QDir().mkpath(cache + "/of an earlier version"));
        QVERIFY(shown.show("<style>html { background: #00ff00 }</style>"));
        QVERIFY(isEngineLoaded());
        QCOMPARE(shown.events, QStringList({"started", "committed", "finished"}));
        // The mask 0x77 covers the rights of the group and of others, so the folder with browsing
        // data must be open to its owner alone.
        QCOMPARE(QFile::permissions(m_web.folder.filePath("Browser")) & 0x77, 0);
        QVERIFY(!QFileInfo::exists(cache));
        // The last pixel of a 400 by 300 picture, so the page must fill the window up to its
        // corner.
        QTRY_COMPARE(resultOf(shown.page.picture()).pixelColor(399, 299), QColor(Qt::green));
    }

    void keepsAHistory()
    {
        ShownPage shown(m_web.engine);
        SiteServer &site = shown.site;
        site.pages = {{"/a", "<title>Owls</title><a href=b>on</a>"}, {"/b", "<p>No title"}};
        QVERIFY(shown.open(site.url("/a")));
        QCOMPARE(shown.page.title(), "Owls");
        // Checked at the very end, after several navigations.
        shown.page.setZoom(2);

        QCOMPARE(shown.run("document.links[0].click(); return 'clicked'"), "clicked");
        QTRY_COMPARE_WITH_TIMEOUT(shown.page.url(), site.url("/b"), patience);
        QVERIFY(shown.settles());
        QCOMPARE(shown.page.title(), "");
        // A jump within the same document still has to bring the full row of events, as a caller
        // of load waits for them.
        QVERIFY(shown.open(site.url("/b#end")));
        QCOMPARE(shown.events, QStringList({"started", "committed", "finished"}));
        QTRY_COMPARE(shown.page.url(), site.url("/b#end"));
        shown.run("history.pushState(null, '', '/c')");
        QTRY_COMPARE(shown.page.url(), site.url("/c"));
        // Nearest first. The entry made by pushState is the current one, so it is not in the list.
        QCOMPARE(shown.page.backItems(),
            QList<WebHistoryItem>({{site.url("/b#end")}, {site.url("/b")}, {site.url("/a"), "Owls"}}));

        // Three steps back from /c pass /b#end and /b and arrive at /a, which leaves three entries
        // ahead.
        shown.page.travel(-3);
        QTRY_COMPARE_WITH_TIMEOUT(shown.page.title(), "Owls", patience);
        QVERIFY(shown.settles());
        QCOMPARE(shown.page.forwardItems().size(), 3);
        QVERIFY(shown.open(site.url("/a").toString().replace("127.0.0.1", "localhost")));
        QTRY_COMPARE(shown.run("return innerWidth"), 200);
    }

    void aFailedLoadKeepsTheOldPage_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<QString>("sentence");
        QTest::newRow("no server") << "closed"
                                   << "The server refused the connection.";
        QTest::newRow("certificate") << "https"
                                     << "This site’s certificate can’t be trusted.";
        QTest::newRow("redirects") << "/ring"
                                   << "The page redirects too many times.";
        QTest::newRow("nonsense") << "/nonsense"
                                  << "The page could not be loaded.";
        // The sentence column holds the expected events after the first, joined with a bar: here
        // "nothing" and then "download".
        QTest::newRow("download") << "/file"
                                  << "nothing|download";
        QTest::newRow("refused redirect") << "/mail"
                                          << "nothing";
        QTest::newRow("no content") << "/204"
                                    << "nothing";
    }
    void aFailedLoadKeepsTheOldPage()
    {
        QFETCH(QString, path);
        QFETCH(QString, sentence);
        ShownPage shown(m_web.engine);
        SiteServer closed;
        // Closed before use, its port refuses connections.
        closed.close();
        const HttpsServer https(SiteServer::answer("200 OK", "Secret"));
        // The first path redirects to itself without end, and the second to a mail address, which
        // the page may not open.
        shown.site.pages = {{"/ring", SiteServer::answer("302 Found\r\nLocation: /ring")},
            {"/mail", SiteServer::answer("302 Found\r\nLocation: mailto:owl@example.com")},
            {"/204", SiteServer::answer("204 No Content")},
            {"/nonsense", SiteServer::answer("200 OK\r\nContent-Length: 99")},
            {"/file", SiteServer::answer("200 OK\r\nContent-Disposition: attachment; filename=owl.txt", "Hoot")}};
        QVERIFY(shown.show("<title>Old</title><input value=typed>"));
        const QUrl url = path == "closed"  ? closed.url("/")
                         : path == "https" ? https.address() + '/'
                                           : shown.site.url(path);

        QVERIFY(shown.open(url));
        QTRY_COMPARE(shown.events.mid(1).join('|'), sentence);
        // The address that was asked for, even where a redirect led elsewhere.
        QCOMPARE(shown.missed, url);
        // The old document must be untouched: same address, title and history, and it still
        // answers scripts. The failed load must also leave no file and start no program.
        QCOMPARE(shown.page.url(), shown.site.url("/"));
        QCOMPARE(shown.page.title(), "Old");
        QCOMPARE(shown.page.backItems(), {});
        QCOMPARE(shown.run("return document.querySelector('input').value"), "typed");
        QCOMPARE(QStandardPaths::locate(QStandardPaths::DownloadLocation, "owl.txt"), "");
        QCOMPARE(m_startedPrograms, {});
    }

    void failsAtOnceForAMistypedIPAddress()
    {
        ShownPage shown(m_web.engine);
        QVERIFY(shown.show(""));
        // The last part, 999, is above the 255 that an address part allows. The load fails before
        // it starts: the sentence is the one event, without a "started".
        QVERIFY(shown.open(QUrl("http://127.0.0.999/")));
        QCOMPARE(shown.events, QStringList("No server with this name was found."));
        QCOMPARE(shown.page.url(), shown.site.url("/"));
    }

    void showsThePageOfAnErrorStatus()
    {
        ShownPage shown(m_web.engine);
        // A request for a password must not open a dialogue or hold up the load. The body sent
        // along is shown like an ordinary page, just as it is for a missing one.
        shown.site.pages["/locked"] =
            SiteServer::answer("401 Who\r\nWWW-Authenticate: Basic realm=owls", "Members only");
        for (const char *path : {"/missing", "/locked"}) {
            QVERIFY(shown.open(shown.site.url(path)));
            QCOMPARE(shown.events, QStringList({"started", "committed", "finished"}));
            QCOMPARE(shown.page.url(), shown.site.url(path));
        }
    }

    void aLoadReplacesTheOneOnItsWay()
    {
        ShownPage shown(m_web.engine);
        shown.site.pages = {{"/silent", ""}, {"/a", "A"}, {"/b", "<script>location.replace('/a')</script>"}};
        for (const char *path : {"/a", "/b"}) {
            shown.site.requests.clear();
            shown.page.load(shown.site.url("/silent"));
            // Makes sure the first load has reached the server before the next one replaces it.
            QTRY_VERIFY_WITH_TIMEOUT(!shown.site.requests.isEmpty(), patience);
            QVERIFY(shown.open(shown.site.url(path)));
            // Both rounds end at /a, because the script in /b sends the page on. A load that
            // replaces another must survive such a change of address too.
            QCOMPARE(shown.page.url(), shown.site.url("/a"));
            QCOMPARE(shown.events.last(), "finished");
        }
        // Here the old document has arrived but its picture has not, so it is replaced when half
        // loaded. Its end must not mix into the events of the new load.
        shown.site.pages["/half"] = "<img src=/silent>";
        shown.page.load(shown.site.url("/half"));
        QTRY_COMPARE_WITH_TIMEOUT(shown.page.url(), shown.site.url("/half"), patience);
        QVERIFY(shown.open(shown.site.url("/a")));
        QCOMPARE(shown.events, QStringList({"started", "committed", "finished"}));

        shown.page.load(shown.site.url("/silent"));
        // Stopped at once, perhaps before the request went out; the next load must not suffer from
        // it.
        shown.page.stop();
        QVERIFY(shown.open(shown.site.url("/missing")));
        QCOMPARE(shown.events, QStringList({"started", "committed", "finished"}));
    }

    void tellsALinkFromAScript_data()
    {
        QTest::addColumn<QByteArray>("html");
        QTest::addColumn<QString>("how");
        QTest::addColumn<Target>("target");
        QTest::addColumn<Link>("link");
        // The address can be written in more than one way, such as %c3 or %C3, and must still be
        // recognised as that of the clicked link.
        const QByteArray link = "<a class=all href='/caf%c3%a9?q=a|b'><b>on</b></a>";
        const QByteArray blank = "<a class=all href=/next target=_blank></a>";
        const auto row = [](const char *name, const QByteArray &html, const char *how, Target target, Link link) {
            QTest::newRow(name) << html << how << target << link;
        };
        row("click", link, "click", Target::mainFrame, Link::inMainFrame);
        row("Ctrl+click", link, "ctrl", Target::newTab, Link::inMainFrame);
        row("Shift+click", link, "shift", Target::newTab, Link::inMainFrame);
        row("middle button", link, "middle", Target::newTab, Link::inMainFrame);
        row("Return", blank, "key", Target::newTab, Link::inMainFrame);
        row("_blank", blank, "click", Target::newTab, Link::inMainFrame);
        // A click made by the program's own script counts as the user's, unlike the same call made
        // by the page in a later row.
        row("our script", blank, "script", Target::newTab, Link::inMainFrame);
        row("SVG", "<svg class=all><a href=/next><rect width=400 height=300 /></a></svg>", "click", Target::mainFrame,
            Link::inMainFrame);
        // The document replaces its own content after loading, and a link in the new content must
        // still be recognised.
        row("written anew",
            "<body onload=\"document.write('<a href=/next style=display:block;height:99vh>On</a>');"
            "document.close()\">",
            "ctrl", Target::newTab, Link::inMainFrame);
        // A form offers its fields as properties, so form.matches is the hidden input here and not
        // the usual method. Looking for the link around the clicked element must not stumble over
        // that.
        row("around a form with a field of any name",
            "<a href=/next target=_blank><form><input type=hidden name=matches><b class=all></b></form></a>", "click",
            Target::newTab, Link::inMainFrame);
        row("_blank in a frame", "<iframe class=all src=/frame></iframe>", "click", Target::newTab, Link::inInnerFrame);
        // The user did click, but on a button; the address was set by the page, so no link is
        // reported.
        row("location", "<button class=all onclick=\"location.href = '/next'\">", "click", Target::mainFrame,
            Link::none);
        // The button comes later in the document and therefore lies on top of the link. The user's
        // click hits the button, and the page itself clicks the link.
        row("the page's click", blank + "<button class=all onclick='document.links[0].click()'>", "click",
            Target::newTab, Link::none);
        // The engine passes a label's click on to its field as if it were the user's.
        row("the page's click on a label",
            "<a href=/next><input id=box type=checkbox></a><label for=box></label>"
            "<body onreset=\"box.labels[0].click(); location.href = '/next'\">",
            "nobody", Target::mainFrame, Link::none);
        row("form", "<form target=_blank action=/next><button class=all>", "click", Target::newTab, Link::none);
    }
    void tellsALinkFromAScript()
    {
        QFETCH(QByteArray, html);
        QFETCH(QString, how);
        ShownPage shown(m_web.engine);
        shown.site.pages["/frame"] = "<a style='position: fixed; inset: 0' href=/next target=_blank></a>";
        QVERIFY(shown.show(html));

        if (how == "script")
            shown.run("document.links[0].click()");
        else if (how == "nobody")
            shown.run("document.body.dispatchEvent(new Event('reset'))");
        else if (how == "key")
            shown.pressReturnOnLink();
        else if (how == "middle")
            shown.click(Qt::MiddleButton);
        else
            shown.click(Qt::LeftButton, how == "ctrl"    ? Qt::ControlModifier
                                        : how == "shift" ? Qt::ShiftModifier
                                                         : Qt::NoModifier);
        // Opening the page was cleared from the record, so the one entry must come from this deed.
        QTRY_COMPARE_WITH_TIMEOUT(shown.asked.size(), 1, patience);
        QTEST(shown.asked[0].target, "target");
        QTEST(shown.asked[0].link, "link");
    }

    void aPageCanDoNothingToTheComputer_data()
    {
        QTest::addColumn<QByteArray>("deed");
        QTest::addColumn<QString>("outcome");
        // Each deed runs in the page, and its outcome is the document's title, thus always text:
        // null becomes "null", and the array of false and null becomes "false,". A deed that
        // throws or is rejected gives "refused".
        const auto row = [](const char *name, const QByteArray &deed, const char *outcome) {
            QTest::newRow(name) << deed << outcome;
        };
        row("mail", "location.href = 'mailto:a@b.c'; return 1", "1");
        row("mail in a frame", "frames[0].location = 'mailto:a@b.c'; return 1", "1");
        row("blank page", "location.href = 'about:blank'; return 1", "1");
        row("our own scheme", "location.href = 'morviksite://preview/'; return 1", "1");
        row("window", "return open('/next')", "null");
        row("dialogs", "alert(1); return [confirm(1), prompt(1)]", "false,");
        row("camera", "await navigator.mediaDevices.getUserMedia({video: true})", "refused");
        // The two functions of the promise serve as the callbacks for success and failure, so a
        // refusal rejects it.
        row("place", "await new Promise((...ends) => navigator.geolocation.getCurrentPosition(...ends))", "refused");
        row("notifications", "return Notification.requestPermission()", "denied");
        // The request's own promise is not awaited; the short wait gives full screen time to
        // appear if it were granted.
        row("full screen",
            "document.body.requestFullscreen();"
            "await new Promise((done) => setTimeout(done, 100)); return document.fullscreenElement",
            "null");
        row("file", "await showOpenFilePicker()", "refused");
        row("clipboard", "await navigator.clipboard.readText()", "refused");
    }
    void aPageCanDoNothingToTheComputer()
    {
        QFETCH(QByteArray, deed);
        QFETCH(QString, outcome);
        ShownPage shown(m_web.engine);
        // The deed waits for a click because browsers allow several of these things only after the
        // user has acted, so that a refusal here does not come from a missing click.
        QVERIFY(shown.show("<iframe></iframe><button class=all></button><script>onclick = async () => {"
                           "document.title = await (async () => {" +
                           deed + "})().catch(() => 'refused') }</script>"));
        shown.click();
        QTRY_COMPARE_WITH_TIMEOUT(shown.page.title(), outcome, patience);
        // Some deeds start a navigation after they return. The extra wait lets it show itself
        // before the address is compared.
        QCOMPARE(shown.run("await new Promise((done) => setTimeout(done, 100)); return location.pathname"), "/");
        QVERIFY(shown.settles());
        QCOMPARE(m_startedPrograms, {});
        // The test's own window is the one left, so no dialogue or popup window was opened.
        QCOMPARE(QGuiApplication::topLevelWindows().size(), 1);
    }

    void showsNoPopupOfQtsOwn()
    {
        ShownPage shown(m_web.engine);
        // The field offers a list of suggestions, which typing O and pressing Down would open. The
        // title shows the last key the page received.
        QVERIFY(shown.show("<input class=all list=owls onkeyup='document.title = event.key'>"
                           "<datalist id=owls><option>owl</datalist>"));
        const qsizetype itemCount = shown.window.contentItem()->childItems().size();
        shown.click();
        for (const Qt::Key key : {Qt::Key_O, Qt::Key_Down, Qt::Key_Down, Qt::Key_W}) {
            QTest::keyClick(&shown.window, key);
            shown.run("await new Promise((done) => setTimeout(done, 100))");
        }
        // The last key must reach the page, with nothing in between that takes it, and the window
        // must have gained no item for a list.
        QTRY_COMPARE_WITH_TIMEOUT(shown.page.title(), "w", patience);
        QCOMPARE(shown.window.contentItem()->childItems().size(), itemCount);
    }

    void aPageGetsNoFileThatIsDroppedOnIt()
    {
        ShownPage shown(m_web.engine);
        // The page accepts whatever is dropped and writes down the types it was offered, so an
        // empty record means that the drop never reached it.
        QVERIFY(shown.show("<div class=all></div><script>addEventListener('dragover', event => event.preventDefault());"
                           "addEventListener('drop', event => { event.preventDefault();"
                           "document.body.dataset.dropped = event.dataTransfer.types; })</script>"));
        shown.run(RealWebEngine::untilDrawn);
        const auto drop = [&](const QMimeData &content) {
            // Follows the order of a real drag: enter, move, then drop. A pause after the move
            // lets the page answer.
            const QPoint place(200, 150);
            QDragEnterEvent enter(place, Qt::CopyAction, &content, Qt::LeftButton, {});
            QCoreApplication::sendEvent(&shown.window, &enter);
            QDragMoveEvent move(place, Qt::CopyAction, &content, Qt::LeftButton, {});
            QCoreApplication::sendEvent(&shown.window, &move);
            // The page says by then whether it takes this.
            shown.run(RealWebEngine::untilDrawn);
            QDropEvent event(place, Qt::CopyAction, &content, Qt::LeftButton, {});
            QCoreApplication::sendEvent(&shown.window, &event);
            shown.run(RealWebEngine::untilDrawn);
            return shown.run("return document.body.dataset.dropped ?? ''").toString();
        };
        QMimeData file, text;
        file.setUrls({QUrl::fromLocalFile(Resources::file("backend.json"))});
        text.setText("Owls");
        QCOMPARE(drop(file), "");
        // The same steps with text do arrive, which shows that the missing file was held back and
        // that the imitated drag works.
        QCOMPARE(drop(text), "text/plain");
    }

    void aPageCannotHoldTheUser()
    {
        ShownPage shown(m_web.engine);
        QVERIFY(shown.show("<script>onbeforeunload = () => 'Stay'; onclick = () => document.title = 'x'</script>"));
        // Browsers heed a page's wish to stay only after the user has touched it, so the click is
        // needed for the test to mean something. The title confirms that it arrived.
        shown.click();
        QTRY_COMPARE(shown.page.title(), "x");
        QVERIFY(shown.open(shown.site.url("/next")));
        QCOMPARE(shown.page.url(), shown.site.url("/next"));
    }

    void aFloodOfTitlesIsToldInFewSteps()
    {
        ShownPage shown(m_web.engine);
        QVERIFY(shown.show(""));
        const QSignalSpy told(&shown.page, &WebPage::titleChanged);
        shown.run("for (let i = 1; i <= 5000; i++) document.title = i");
        // Intermediate titles may be skipped, but the last one must come through. 5000 changes may
        // cause fewer than 1000 signals.
        QTRY_COMPARE_WITH_TIMEOUT(shown.page.title(), "5000", patience);
        QCOMPARE_LT(told.size(), 1000);
    }

    void runsScriptsApartFromThePage()
    {
        ShownPage shown(m_web.engine);
        // The page spoils functions that an evaluation might lean on and sets a global variable.
        // Neither may be felt by the program's scripts.
        QVERIFY(shown.show("<script>secret = 1; JSON.stringify = console.debug = null</script>"));
        // Quotes, a line break, a closing script tag and "%1" must pass unchanged into the script
        // and back. The body ends in a comment with "%2", which must neither be filled in nor
        // swallow what follows the body.
        const QJsonObject arguments{{"a", QJsonObject{{"text", "%1 \"é\"\n</script>"}}}, {"b", 2}};
        QCOMPARE(resultOf(shown.page.evaluate("return [await a.text, b, typeof secret] // %2", arguments)),
            QJsonArray({"%1 \"é\"\n</script>", 2, "undefined"}));
        QCOMPARE(shown.run(""), QJsonValue::Null);
        QCOMPARE(shown.run("return 'x'.repeat(2e6)").toString().size(), 2'000'000);
        QCOMPARE(problemOf(shown.page.evaluate("throw new Error('No visible target')")), "No visible target");
        // The reload takes away the document that owed the answer, so the call must end with
        // noAnswer instead of waiting for ever.
        QCOMPARE(problemOf(shown.page.evaluate("location.reload(); await new Promise(() => {})")), WebPage::noAnswer());

        QVERIFY(shown.settles());
        // An owl takes two UTF-16 units, so 3 units hold one owl and half of the next. The half is
        // dropped.
        QCOMPARE(shown.run("return '🦉🦉'.slice(0, 3)"), "🦉");
        // The text begins with six plain characters that look like an escape: a backslash and
        // ud83e. Nine units are these six, one owl and half of another. JSON.stringify writes the
        // half as an escape, which is removed, while the look-alike with its doubled backslash
        // stays.
        QCOMPARE(shown.run("return JSON.stringify({text: '\\\\ud83e🦉🦉'.slice(0, 9)})"), "{\"text\":\"\\\\ud83e🦉\"}");
    }

    void runsScriptsInADocumentThatMayHaveNone()
    {
        ShownPage shown(m_web.engine);
        // This header forbids the document to run scripts of its own; evaluations by the program
        // must work all the same.
        shown.site.pages["/raw"] = SiteServer::answer("200 OK\r\nContent-Security-Policy: sandbox", "Plain");
        QVERIFY(shown.open(shown.site.url("/raw")));
        QCOMPARE(shown.events, QStringList({"started", "committed", "finished"}));
        QCOMPARE(shown.run("return document.body.innerText"), "Plain");
    }

    void aPageInAnEndlessLoopCanBeClosed()
    {
        auto shown = std::make_unique<ShownPage>(m_web.engine, WebTimeouts{.answer = 200ms});
        QVERIFY(shown->open(shown->site.url("/")));
        // Asked before the loop begins, as the test needs it after the page has gone.
        const int process = shown->page.item()->property("renderProcessPid").toInt();
        QCOMPARE(problemOf(shown->page.evaluate("for (;;);")), WebPage::noAnswer());
        shown.reset();
        // The link to a process's program can no longer be read once the process has ended.
        // Closing the page must bring that about although its script never yields.
        QTRY_VERIFY_WITH_TIMEOUT(QFile::symLinkTarget(QString("/proc/%1/exe").arg(process)).isEmpty(), patience);
    }

    void aPageInAnEndlessLoopCanBeLeft()
    {
        // The short limit for answers lets the evaluation give up quickly; the loop goes on in the
        // page when the next load begins.
        ShownPage shown(m_web.engine, {.answer = 200ms});
        QVERIFY(shown.open(shown.site.url("/")));
        QCOMPARE(problemOf(shown.page.evaluate("for (;;);")), WebPage::noAnswer());
        QVERIFY(shown.open(shown.site.url("/next")));
        QCOMPARE(shown.events.last(), "finished");
    }

    void backLeavesAPageInAnEndlessLoop()
    {
        ShownPage shown(m_web.engine, {.answer = 200ms});
        for (const char *path : {"/", "/first", "/second", "/hangs", "/last"}) {
            shown.site.pages[path] = path;
            QVERIFY(shown.open(shown.site.url(path)));
        }
        const auto travel = [&shown](int steps) {
            shown.events.clear();
            shown.page.travel(steps);
            // Waits for "finished" and not merely for a page that has stopped loading, which could
            // be true before the journey starts.
            return QTest::qWaitFor([&] { return shown.events.contains("finished"); }, patience);
        };
        QVERIFY(travel(-1));
        QCOMPARE(problemOf(shown.page.evaluate("for (;;);")), WebPage::noAnswer());
        // The five entries are /, /first, /second, /hangs and /last. One step back reaches /hangs,
        // where the loop starts, and two more reach /first, with one entry behind it and three
        // ahead.
        QVERIFY(travel(-2));
        QCOMPARE(shown.page.url().path(), "/first");
        QCOMPARE(shown.page.backItems().size(), 1);
        QCOMPARE(shown.page.forwardItems().size(), 3);
    }

    void theWindowsScriptsLearnThatAPageHasGone()
    {
        // Declared before the page, so it outlives it and still holds its wrapper of the item when
        // the item is destroyed.
        QQmlEngine ofTheWindow;
        auto shown = std::make_unique<ShownPage>(m_web.engine);
        QVERIFY(shown->show(""));
        // Keeps the QML engine from deleting the item as its own when it collects garbage.
        QQmlEngine::setObjectOwnership(shown->page.item(), QQmlEngine::CppOwnership);
        ofTheWindow.newQObject(shown->page.item());
        const QSignalSpy gone(shown->page.item(), &QObject::destroyed);
        shown.reset();
        QTRY_COMPARE(gone.size(), 1);
        // Collecting now meets a wrapper whose item has gone. The test passes if this does no
        // harm.
        ofTheWindow.collectGarbage();
    }

    void aPageThatAddsFramesWithoutEndIsStopped()
    {
        ShownPage shown(m_web.engine);
        QVERIFY(shown.open(shown.site.url("/")));
        // Adds 50 frames every 10 milliseconds and removes each after 100, so those present stay
        // limited while the number ever added grows. The page must be stopped nevertheless.
        shown.run("setInterval(() => { for (let i = 0; i < 50; i++) {"
                  "    const frame = document.createElement('iframe');"
                  "    frame.src = 'data:,';"
                  "    document.body.append(frame);"
                  "    setTimeout(() => frame.remove(), 100) } }, 10)");
        QTRY_COMPARE_WITH_TIMEOUT(
            shown.events.last(), "The page was stopped, because it went on adding frames.", patience);
        // Being stopped is not final: the same page can load another address.
        QVERIFY(shown.open(shown.site.url("/next")));
        QCOMPARE(shown.events.last(), "finished");
    }

    void comesBackWhenItsProcessDies()
    {
        ShownPage shown(m_web.engine);
        QVERIFY(shown.show(""));
        const auto killProcess = [&] {
            shown.events.clear();
            const int process = shown.page.item()->property("renderProcessPid").toInt();
            // The check for a positive number matters, since kill with 0 or a negative number
            // would signal a whole group of processes.
            return process > 0 && kill(process, SIGKILL) == 0;
        };
        QVERIFY(killProcess());
        // After the first death the page loads again by itself. When it dies once more, it stays
        // down and says so, which avoids an endless round of crashes.
        QTRY_VERIFY_WITH_TIMEOUT(shown.events.contains("finished"), patience);
        QVERIFY(killProcess());
        QTRY_COMPARE_WITH_TIMEOUT(shown.events, QStringList("The page stopped unexpectedly."), patience);

        // Asked for explicitly, a reload starts a new process and brings the content back.
        shown.page.reload();
        QVERIFY(shown.settles());
        QCOMPARE(shown.run("return document.body.innerText"), "Owls");
    }
};

QTEST_MAIN(WebEngineTest)
#include "WebEngineTest.moc"
