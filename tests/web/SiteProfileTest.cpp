/*
 * Checks the web profile used for pages that the program serves itself, with a real web engine.
 * ServedPage is both the site and the page: a test writes files to its folder, open loads one
 * under the program's own scheme, and the engine's requests come back to serve, which reads the
 * files afresh. Scripts sent through run then report what the page made of them. The tests cover
 * decoding and caching, seeking, network access, hanging scripts, storage, drawing without a
 * visible window and the reporting of script errors.
 */
#include "platform/WebPage.h"
#include "platform/WebSite.h"
#include "tests/RealWebEngine.h"
#include "tests/resultOf.h"
#include "tests/Sites.h"
#include "tests/TestFolder.h"

#include <QGuiApplication>
#include <QJsonArray>
#include <QSignalSpy>
#include <QTcpServer>
#include <QWindow>

/// An unseen page that is served what the test has written, without any policy of its own.
class ServedPage final : public WebSite
{
public:
    // Declared before the page, so that it exists before the page can ask for a file and is
    // removed only after the page has gone.
    TestFolder folder;
    WebPage page;

    // Navigation is allowed within the program's own scheme alone; everything else is refused.
    explicit ServedPage(WebEngine &engine)
        : page(engine, [](const WebNavigation &to) { return to.url.scheme() == scheme; }, {}, {this, true})
    {
    }

    bool open(const QString &name)
    {
        // Listens before the load starts, so that a quick finish cannot be missed. The result is
        // false if nothing finishes within 30 seconds.
        QSignalSpy finished(&page, &WebPage::finished);
        page.load(QUrl("morviksite://preview/" + name));
        return finished.wait(30'000);
    }
    QJsonValue run(const QString &body) { return resultOf(page.evaluate(body)); }

private:
    // A file that cannot be opened gives no resource. A suffix missing from the table gives an
    // empty type.
    std::optional<Resource> serve(const QUrl &address) override
    {
        static const QHash<QString, QByteArray> types{{"html", "text/html"}, {"css", "text/css"},
            {"js", "text/javascript"}, {"svg", "image/svg+xml"}, {"wav", "audio/wav"}};
        auto file = std::make_unique<QFile>(folder.path() + address.path());
        if (!file->open(QFile::ReadOnly))
            return std::nullopt;
        const QByteArray type = types[QFileInfo(*file).suffix()];
        // Sound is handed over as the open file, so that reading can begin at a later place; the
        // other types are read whole into memory.
        return type == "audio/wav" ? Resource{type, {}, std::move(file)} : Resource{type, file->readAll(), {}};
    }
};

class SiteProfileTest : public QObject
{
    Q_OBJECT

    RealWebEngine m_web;

private slots:
    // Both stand on how Qt 6.4 passes a content type on.
    void readsTextAsUtf8AndCachesNothing()
    {
        ServedPage site(m_web.engine);
        // The page names no encoding, so the letters come out right only if the text is taken as
        // UTF-8. The doctype matters as well: the expected "CSS1Compat" stands for standards mode.
        // As a module, b.js runs after a.js and adds to the title that a.js has set.
        const QByteArray page = "<!doctype html><link rel=stylesheet href=a.css><script src=a.js></script>"
                                "<script type=module src=b.js></script><p>é";
        site.folder.write("one.html", page);
        site.folder.write("two.html", page);
        site.folder.write("b.js", "document.title += 'ü'");
        const QString texts = "return document.compatMode + document.body.innerText + document.title + "
                              "getComputedStyle(document.body, '::after').content";
        // Both pages use the same addresses for style and script, whose content changes in
        // between. A cached copy would bring é back in the second round, where the expected text
        // is CSS1Compat, é from the page, ñü from the title and "ñ" from the style.
        for (const auto &[name, letter] : {std::pair("one.html", QByteArray("é")), {"two.html", "ñ"}}) {
            site.folder.write("a.css", "body::after { content: '" + letter + "' }");
            site.folder.write("a.js", "document.title = '" + letter + "'");
            QVERIFY(site.open(name));
            QCOMPARE(site.run(texts).toString(), QString("CSS1Compaté%1ü\"%1\"").arg(letter));
        }
    }

    void windsForwardInAnOpenFile()
    {
        ServedPage site(m_web.engine);
        site.folder.write("long.wav", Sites::silence(8'000'000));
        site.folder.write("index.html", "<video></video>");
        QVERIFY(site.open("index.html"));
        // Waits for the length to be known before the jump, and for the jump to end before the
        // position is read. Without a way to read from the middle of the file, the position would
        // not come out as 900.
        QCOMPARE(site.run("const video = document.querySelector('video');"
                          "video.src = 'long.wav'; await new Promise((done) => video.onloadedmetadata = done);"
                          "video.currentTime = 900; await new Promise((done) => video.onseeked = done);"
                          "return video.currentTime"),
            900);
    }

    void keepsAScriptOffTheNetwork()
    {
        // Stands for the network: it listens on a free local port, and a single connection to it
        // means that a script got out.
        QTcpServer server;
        QVERIFY(server.listen(QHostAddress::LocalHost));
        ServedPage site(m_web.engine);
        site.folder.write("a.svg", "<svg xmlns='http://www.w3.org/2000/svg'><script href='a.js'/></svg>");
        // The place to connect to reaches a shared worker as its name, so the same text serves as
        // a file, a blob and a data address. It is pasted between backquotes below and must
        // therefore contain none.
        const QByteArray shared =
            "onconnect = (e) => new WebSocket('ws' + name).onerror = () => e.ports[0].postMessage(0)";
        site.folder.write("shared.js", shared);
        // Tries each way out and waits until all have ended. The beacon reports no outcome, so the
        // server alone could notice it. The other attempts settle when they fail, and allSettled
        // also accepts the rejected fetch; then the id "tried" marks the end.
        site.folder.write("a.js",
            "const shared = `" + shared + "`, place = '://127.0.0.1:" + QByteArray::number(server.serverPort()) + R"(/';
            const failure = (thing) => new Promise((done) => thing.onerror = done);
            const inWorker = (code) => new Promise((done) =>
                new Worker(URL.createObjectURL(new Blob([code]))).onmessage = done);
            const inSharedWorker = (address) => new Promise((done) =>
                new SharedWorker(address, place).port.onmessage = done);
            navigator.sendBeacon('http' + place);
            Promise.allSettled([
                fetch('http' + place, { mode: 'no-cors' }),
                failure(Object.assign(new Image(), { src: 'http' + place })),
                failure(new WebSocket('ws' + place)),
                inWorker(`fetch('http${place}').catch(() => postMessage(0))`),
                inWorker(`new WebSocket('ws${place}').onerror = () => postMessage(0)`),
                inSharedWorker('shared.js'),
                inSharedWorker(URL.createObjectURL(new Blob([shared]))),
                inSharedWorker('data:text/javascript,' + shared),
            ]).then(() => document.documentElement.id = 'tried');)");
        QVERIFY(site.open("a.svg"));
        // Ends early when a connection arrives, because an attempt that succeeds might never
        // report a failure and "tried" would not come.
        QTRY_VERIFY_WITH_TIMEOUT(
            server.hasPendingConnections() || site.run("return document.documentElement.id") == "tried", 30'000);
        QVERIFY(!server.hasPendingConnections());
    }

    void reloadsAPageThatHangs()
    {
        ServedPage site(m_web.engine);
        site.folder.write("a.html", "<script>for (;;);</script>");
        // Waits for the commit instead of the finish, which the endless script holds up.
        QSignalSpy arrived(&site.page, &WebPage::committed);
        site.page.load(QUrl("morviksite://preview/a.html"));
        QVERIFY(arrived.wait(30'000));

        site.folder.write("a.html", "<title>Mended</title>");
        QSignalSpy failed(&site.page, &WebPage::failed);
        // The page cannot answer while its script runs, yet stopping and reloading must get
        // through to the mended file without telling of a failure.
        site.page.stop();
        site.page.reloadPastCache();
        QTRY_COMPARE_WITH_TIMEOUT(site.page.title(), "Mended", 30'000);
        QTRY_VERIFY_WITH_TIMEOUT(!site.page.isLoading(), 30'000);
        QVERIFY(failed.isEmpty());
    }

    void sharesNoStorageWithAnotherPage()
    {
        ServedPage first(m_web.engine), second(m_web.engine);
        for (ServedPage *site : {&first, &second}) {
            site->folder.write("index.html");
            QVERIFY(site->open("index.html"));
            // Both pages have the same address and share an engine, so a common store would hold 2
            // entries for the second page. The random key matters: with a fixed one, the second
            // write would replace the first and the length would stay 1.
            QCOMPARE(site->run("localStorage.setItem(Math.random(), ''); return localStorage.length"), 1);
        }
    }

    void drawsFramesUnseen()
    {
        ServedPage site(m_web.engine);
        site.folder.write("index.html");
        QVERIFY(site.open("index.html"));
        // Twenty frames in a row show that drawing goes on, and the page believes itself visible
        // at 1280 by 800, although no window is exposed.
        QCOMPARE(site.run("for (let frame = 0; frame < 20; frame++) await new Promise(requestAnimationFrame);"
                          "return [innerWidth, innerHeight, document.visibilityState]"),
            QJsonArray({1280, 800, "visible"}));
        QVERIFY(std::ranges::none_of(QGuiApplication::allWindows(), &QWindow::isExposed));
    }

    void tellsTheFirstErrorOfEachDocument()
    {
        ServedPage site(m_web.engine);
        site.folder.write("a.js", "console.error('Uncaught, it says');\n\nthrow 1");
        // Several things come before the error that counts: an error event made by the page, a
        // throw that claims another site as its source, and a console message that merely reads
        // like an error. The throw in the third line of a.js is told; the later "throw 2" is not,
        // as the document has had its one.
        site.folder.write("one.html",
            "<script>dispatchEvent(new ErrorEvent('error')); throw 0\n//# sourceURL=https://a.invalid/\n"
            "</script><script src=a.js></script><script>throw 2</script>");
        site.folder.write("b.js", "\nPromise.reject(new Error())");
        site.folder.write("two.html", "<script src=b.js></script>");
        QSignalSpy errors(&site.page, &WebPage::scriptFailed);
        QVERIFY(site.open("one.html") && site.open("two.html"));
        QTRY_COMPARE(errors.size(), 2);
        QCOMPARE(errors[0], QVariantList({QUrl("morviksite://preview/a.js"), 3}));
        QCOMPARE(errors[1], QVariantList({QUrl("morviksite://preview/two.html"), 0}));
    }
};

QTEST_MAIN(SiteProfileTest)
#include "SiteProfileTest.moc"
