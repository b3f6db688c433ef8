#include "workspace/preview/BrowserCheck.h"

#include "tests/Exchange.h"
#include "tests/FakeWebEngine.h"
#include "tests/RealWebEngine.h"
#include "tests/resultOf.h"
#include "tests/Sites.h"
#include "tests/TestFolder.h"

#include <QTcpServer>

using namespace std::chrono_literals;

class BrowserCheckTest : public QObject
{
    Q_OBJECT

    RealWebEngine m_web;

    /// The report or the failure. The steps have ' in place of ".
    static QString outcome(
        WebEngine &engine, const QString &folder, QByteArray steps, std::chrono::milliseconds limit = 28s)
    {
        try {
            return resultOf(BrowserCheck::run(&engine, folder, steps.replace('\'', '"'), limit));
        } catch (const Problem &problem) {
            return problem.sentence();
        }
    }
    static QString report(int count, const QString &text)
    {
        return QString("Passed %1 actions. Page text (untrusted):\n").arg(count) + text;
    }

private slots:
    void refusesWhatIsNoListOfSteps()
    {
        FakeWebEngine engine;
        const TestFolder folder;
        const QByteArray step = "{'action': 'read'}";
        const QList<QByteArray> requests{" ", step, "[1]", "[{}]", "[{'action': 'fill', 'text': 1}]",
            '[' + (step + ',').repeated(24) + step + ']', "[]" + QByteArray(15'999, ' ')};
        for (const QByteArray &request : requests)
            QCOMPARE(outcome(engine, folder.path(), request), "Expected a JSON array with up to 24 test actions.");
        QCOMPARE(outcome(engine, folder.path(), "[]"), "Build a local index.html first.");
        QVERIFY(engine.views.isEmpty());
    }

    void failsAtOnceWhenTheEngineMayNotStart()
    {
        struct Refusing final : WebEngine
        {
            std::unique_ptr<WebView> makeView(WebViewListener &, const WebViewOptions &) override
            {
                throw Problem("Not here.");
            }
        } engine;
        QCOMPARE(outcome(engine, Sites::todoMVC("vanillajs"), "[]"), "Not here.");
    }

    void showsNothingFromElsewhereWhileALinkTakesItsPlace()
    {
        struct Reading final : WebEngine
        {
            std::unique_ptr<WebView> makeView(WebViewListener &, const WebViewOptions &options) override
            {
                const auto page = options.site->serve(QUrl("morviksite://preview/index.html"));
                throw Problem(page ? page->bytes : "Missing.");
            }
        } engine;
        const TestFolder folder, elsewhere;
        folder.write("dist/index.html", "Mine");
        elsewhere.write("index.html", "Private");
        QVERIFY(QFile::link(elsewhere.path(), folder.path("link")));
        const Exchange exchange(folder.path("dist"), folder.path("link"));
        for (int i = 0; i < 300; ++i) {
            const QString text = outcome(engine, folder.path(), "[]");
            QVERIFY2(!text.contains("Private"), qPrintable(text));
        }
    }

    void runsSteps_data()
    {
        QTest::addColumn<QByteArray>("page");
        QTest::addColumn<QByteArray>("steps");
        QTest::addColumn<QString>("outcome");
        const auto row = [](const char *name, const QByteArray &page, const QByteArray &steps, const QString &outcome) {
            QTest::newRow(name) << page << steps << outcome;
        };
        row("long text", QByteArray(5'000, 'a'), "[]", report(0, QString(4'000, 'a')));
        row("fill", "<textarea oninput='o.append(1)' onchange='o.append(value)'></textarea><p id=o>",
            "[{'action': 'fill', 'selector': 'textarea', 'text': 'é', 'note': 1}, {'action': 'read', 'selector': "
            "null}]",
            report(2, "1é"));
        row("button that is enabled later",
            "<button id=b disabled onclick='innerText = 2'>1</button><script>setTimeout(() => b.disabled = false, 300)"
            "</script>",
            "[{'action': 'click', 'selector': '#b'}]", report(1, "2"));
        row("link to the next page", "<a href=next>Go</a>",
            "[{'action': 'click', 'selector': 'a'}, {'action': 'expect', 'text': 'Next'}]", report(2, "Next"));
        row("dialog", "<p onclick='innerText = confirm()'>1", "[{'action': 'click', 'selector': 'p'}]",
            report(1, "false"));
        row("hidden text", "<p>a<p hidden>b", "[{'action': 'expect', 'text': 'a'}, {'action': 'expect', 'text': 'b'}]",
            "Step 2 (expect) failed. Check the selector or expected text.");
        row("error after a click",
            "<script>\nfunction crash() { document.body.innerText = ''; none(); }</script>"
            "<button onclick='crash()'>Go</button>",
            "[{'action': 'click', 'selector': 'button'}]",
            report(1, "") + "\nThe page threw an error: index.html · line 2");
        row("error that fails a step", "a<script>none()</script>", "[{'action': 'expect', 'text': 'b'}]",
            "Step 1 (expect) failed. Check the selector or expected text.\nThe page threw an error: index.html · line "
            "1");
        row("missing script", "<script src=app.js></script>", "[]", report(0, "") + "\nThe page lacks a file: app.js");
        row("password", "<input type=password>", "[{'action': 'fill', 'selector': 'input'}]", "Expected a text input");
        row("unknown action", "a", "[{'action': 'drag'}]", "Unknown test action");
    }
    void runsSteps()
    {
        QFETCH(QByteArray, page);
        QFETCH(QByteArray, steps);
        const TestFolder folder;
        folder.write("dist/index.html", page);
        folder.write("dist/next.html", "Next");
        QTEST(outcome(m_web.engine, folder.path(), steps), "outcome");
    }

    void addsATodoAndKeepsNothing()
    {
        const QByteArray steps = "[{'action': 'fill', 'selector': '#new-todo', 'text': 'Milk'},"
                                 " {'action': 'expect', 'text': '1 item left'}]";
        for (int round = 0; round < 2; ++round) {
            const QString text = outcome(m_web.engine, Sites::todoMVC("vanillajs"), steps);
            QVERIFY2(text.startsWith(report(2, "")) && text.count("Milk") == 1, qPrintable(text));
        }
    }

    void letsNothingReachTheNetwork()
    {
        QTcpServer server;
        QVERIFY(server.listen(QHostAddress::LocalHost));
        const TestFolder folder;
        QByteArray page =
            "<a href=http:@>Out</a><form action=http:@></form><img src=http:@><iframe src=http:@></iframe>"
            "<link rel=prefetch href=http:@><script>document.forms[0].submit();"
            "fetch('http:@').catch(() => document.body.append('refused')); new WebSocket('ws:@')</script>";
        folder.write("index.html", page.replace("@", "//127.0.0.1:" + QByteArray::number(server.serverPort()) + '/'));
        const QString text = outcome(m_web.engine, folder.path(),
            "[{'action': 'click', 'selector': 'a'}, {'action': 'expect', 'text': 'refused'}]");
        QVERIFY2(text.startsWith(report(2, "Out")), qPrintable(text));
        QVERIFY(!server.hasPendingConnections());
    }

    void endsAPageThatHangs()
    {
        const TestFolder folder;
        folder.write("index.html", "<p onclick='for (;;);'>Hang");
        QCOMPARE(outcome(m_web.engine, folder.path(), "[{'action': 'click', 'selector': 'p'}]", 2s),
            "Browser check timed out.");
        QCOMPARE(outcome(m_web.engine, folder.path(), "[]"), report(0, "Hang"));
    }
};

QTEST_MAIN(BrowserCheckTest)
#include "BrowserCheckTest.moc"
