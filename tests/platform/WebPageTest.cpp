/*
 * Drives a WebPage through loads, process deaths and timeouts that a fake engine produces on cue.
 * The fake view records the addresses it is told to load, can hold a load back, and exposes the
 * listener through which a test plays the engine's part. Engines are declared before their pages,
 * so that they outlive them. The last test uses the installed engine instead, and only checks that
 * it is refused to root.
 */
#include "platform/WebPage.h"
#include "platform/InstalledWebEngine.h"
#include "tests/FakeWebEngine.h"
#include "tests/resultOf.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

#include <unistd.h>

using namespace std::chrono_literals;

static const QUrl owls("https://owls.example/");
static const QUrl larks("https://larks.example/");

static bool anywhere(const WebNavigation &)
{
    return true;
}

class WebPageTest : public QObject
{
    Q_OBJECT

private slots:
    void makesItsViewForTheFirstLoad()
    {
        FakeWebEngine engine;
        WebPage page(engine, anywhere);
        page.reload();
        page.travel(-1);
        page.stop();
        QCOMPARE(problemOf(page.evaluate("return 1")), "The page did not answer.");
        QVERIFY(engine.views.isEmpty());

        // Two loads in a row share one view, and the second address wins.
        page.load(owls);
        page.load(larks);
        QTRY_COMPARE(page.url(), larks);
        QCOMPARE(engine.views.size(), 1);
    }

    void aScriptFailsWhenItsDocumentGoes_data()
    {
        QTest::addColumn<QString>("cause");
        for (const char *cause : {"another document", "process died", "page deleted", "time over"})
            QTest::newRow(cause) << cause;
    }
    void aScriptFailsWhenItsDocumentGoes()
    {
        QFETCH(QString, cause);
        FakeWebEngine engine;
        // Only the "time over" row has a short limit; with an hour in the others, the failure must
        // come from the cause itself.
        auto page = std::make_unique<WebPage>(engine, anywhere, WebTimeouts{.answer = cause == "time over" ? 1ms : 1h});
        page->load(owls);
        QTRY_COMPARE(page->url(), owls);
        // A new document has to arrive in the first row. In the others it is held back, so that a
        // load after the death cannot be what ends the script.
        engine.views[0]->holdsLoads = cause != "another document";

        // Queued before the script starts, because the check below blocks until the script has
        // ended. The cause then runs from the event loop.
        QTimer::singleShot(0, page.get(), [&] {
            if (cause == "another document")
                page->load(larks);
            else if (cause == "process died")
                engine.views[0]->listener.processDied();
            else if (cause == "page deleted")
                page.release()->deleteLater();
        });
        QCOMPARE(problemOf(page->evaluate("await new Promise(() => {})")), "The page did not answer.");
    }

    void givesUpALoadWithoutADocument()
    {
        FakeWebEngine engine;
        WebPage page(engine, anywhere, {.load = 20ms});
        QSignalSpy failed(&page, &WebPage::failed);
        page.load(owls);
        // The view exists only after the first load, so it can be told to hold it only now.
        engine.views[0]->holdsLoads = true;

        QTRY_COMPARE(failed.size(), 1);
        QCOMPARE(failed[0], (QVariantList{owls, "The server took too long to answer."}));
        QVERIFY(!page.isLoading());

        page.load(larks);
        engine.views[0]->arrive();
        // Waits twice the limit: once a document has arrived, the limit no longer ends a load that
        // is still going on.
        QTest::qWait(40);
        QVERIFY(page.isLoading());
    }

    void loadsAgainOnceWhenItsProcessDies()
    {
        FakeWebEngine engine;
        WebPage page(engine, anywhere);
        QSignalSpy failed(&page, &WebPage::failed);
        page.load(owls);
        FakeWebView &view = *engine.views[0];

        // The first death brings the second load and no failure; the second death brings a failure
        // and no third load.
        for (int death = 0; death < 2; ++death) {
            QTRY_VERIFY(!page.isLoading());
            view.listener.processDied();
            QCOMPARE(view.loads, QList({owls, owls}));
            QCOMPARE(failed.size(), death);
        }
    }

    void doesNotStartTheEngineForRoot()
    {
        if (geteuid() != 0)
            QSKIP("Only root is refused.");
        qunsetenv("QTWEBENGINE_DISABLE_SANDBOX");
        const QTemporaryDir folder;
        InstalledWebEngine engine(folder.filePath("profile"));
        WebPage page(engine, anywhere);
        QSignalSpy failed(&page, &WebPage::failed);

        page.load(owls);
        // An absent signal gives an empty list here, so the comparison fails without an index out
        // of range.
        QCOMPARE(failed.value(0), (QVariantList{owls, "Web pages can’t be shown while Brindlark runs as root."}));
        QVERIFY(!page.isLoading());
    }
};

QTEST_GUILESS_MAIN(WebPageTest)
#include "WebPageTest.moc"
