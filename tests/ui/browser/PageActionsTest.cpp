#include "tests/RealWebEngine.h"
#include "tests/resultOf.h"
#include "tests/Sites.h"
#include "tests/SiteServer.h"
#include "tests/workspace/tools/ToolTurn.h"
#include "workspace/tabs/RightPane.h"

#include <QQuickItem>
#include <QQuickWindow>

using namespace Qt::StringLiterals;

static const QString dispatched = u"Action dispatched. Read again to verify."_s;

/// Every event that reaches the document is written into the title.
static const QByteArray form = R"(<!doctype html><body style="margin: 0; height: 3000px">
<button id="a:b" style="width: 100px; height: 40px" aria-label="Go on">Go</button>
<form><input name="id" placeholder="Name"><input name="children" readonly><input type="password"><input autocomplete="cc-number"></form>
<button disabled>Off</button><button hidden>Gone</button><button style="visibility: hidden">Unseen</button>
<select><option>owl<option>bat</select><p contenteditable><b>Old</b></p><div id="bin">Bin</div>
<svg><rect width="9" height="9"/></svg>
<script>
const types = 'click dblclick mouseover mousemove keydown keyup input change dragstart dragenter dragover drop dragend';
const seen = [];
for (const type of types.split(' '))
  document.addEventListener(type, (event) => {
    const detail = event.key ?? (type === 'change' ? event.target.value ?? event.target.innerHTML : '');
    seen.push(`${type}@${event.target.localName}${detail ? `=${detail}` : ''}`);
    document.title = seen.join(' ');
  });
addEventListener('scroll', () => (document.title = `scrolled ${scrollY}`));
</script>)";

/// The browser tool on real pages, with a user who allows everything.
class PageActionsTest : public QObject
{
    Q_OBJECT

private:
    RealWebEngine m_web;
    SiteServer m_server{Sites::todoMVC("vanillajs")};
    std::unique_ptr<ToolTurn> m_test;
    std::unique_ptr<QQuickWindow> m_window;

    WebPage &page() { return *m_test->workspace.pane()->tab()->page()->web(); }
    QString browse(const QString &arguments)
    {
        Pending call(m_test->call("browser", arguments));
        m_test->approve();
        return call.outcome();
    }
    QJsonObject jsonOf(const QString &arguments)
    {
        return QJsonDocument::fromJson(browse(arguments).toUtf8()).object();
    }
    void waitFor(const QString &path)
    {
        QTRY_VERIFY_WITH_TIMEOUT(page().url() == m_server.url(path) && !page().isLoading(), 60'000);
    }
    void open(const QString &path)
    {
        browse("{'action': 'open', 'url': '" + m_server.url({}).toString() + path + "'}");
        page().item()->setParentItem(m_window->contentItem());
        page().item()->setSize(m_window->size());
        waitFor(path);
    }

private slots:
    void initTestCase()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The scripted agent needs the npm packages that come with the build.");
        m_server.pages["/form"] = form;
        m_window = std::make_unique<QQuickWindow>();
        m_window->resize(640, 480);
        m_window->show();
        m_test = std::make_unique<ToolTurn>();
        m_test->services.web.real = &m_web.engine;
        QVERIFY(m_test->begin("[{'wait': 600000}]"));
    }
    void cleanup() { m_test->workspace.pane()->closeTab(m_test->workspace.pane()->tab()); }
    void cleanupTestCase() { m_test.reset(); }

    void addsAnItemToTodoMVC()
    {
        open("/index.html");
        QCOMPARE(browse("{'action': 'fill', 'selector': '#new-todo', 'text': 'Feed the owls'}"), dispatched);
        QVERIFY(jsonOf("{'action': 'read'}")["text"].toString().contains("1 item left"));

        m_test->workspace.core().computer.enable();
        const QJsonObject item = resultOf(m_test->turn.activeRelay()->native["browser"]({{"action", "screenshot"}}));
        m_test->workspace.core().computer.revoke();
        const QImage picture = QImage::fromData(QByteArray::fromBase64(item["data"].toString().toLatin1()));
        QCOMPARE(picture.size(), QSize(640, 480));
    }

    void actsOrRefuses_data()
    {
        QTest::addColumn<QString>("arguments");
        QTest::addColumn<QString>("outcome");
        const auto row = [](const char *arguments, const char *outcome) {
            QTest::newRow(arguments) << u"{'action': %1}"_s.arg(arguments) << outcome;
        };
        row("'click', 'x': 0, 'y': 20", "click@button");
        row("'click', 'selector': 'rect'", "click@rect");
        row("'doubleClick', 'selector': '#bin'", "click@div click@div dblclick@div");
        row("'hover', 'selector': '#bin'", "mouseover@div mousemove@div");
        row("'key', 'text': 'Enter'", "keydown@body=Enter keyup@body=Enter");
        row("'select', 'selector': 'select', 'text': 'bat'", "input@select change@select=bat");
        row("'fill', 'selector': 'p', 'text': '<i>'", "input@p change@p=&lt;i&gt;");
        row("'drag', 'selector': 'p', 'destination': '#bin'",
            "dragstart@p dragenter@div dragover@div drop@div dragend@p");
        row("'scroll', 'dy': 300", "scrolled 300");
        row("'drag', 'selector': 'p'", "Problem: No drop target");
        row("'click', 'selector': '[disabled]'", "Problem: No visible target");
        row("'click', 'selector': '[hidden]'", "Problem: No visible target");
        row("'fill', 'selector': '[type=password]', 'text': 'a'", "Problem: Requires manual input");
        row("'inspect', 'selector': '[autocomplete]'", "Problem: Requires manual input");
        row("'fill', 'selector': 'input', 'text': 7", "Problem: Missing text");
        row("'fill', 'selector': '[readonly]', 'text': 'a'", "Problem: Expected editable control");
    }
    void actsOrRefuses()
    {
        QFETCH(QString, arguments);
        QFETCH(QString, outcome);
        open("/form");
        const bool isRefused = outcome.startsWith("Problem");
        QCOMPARE(browse(arguments), isRefused ? outcome : dispatched);
        QTRY_COMPARE(page().title(), isRefused ? QString() : outcome);
    }

    void namesEachControlByASelectorThatFindsIt()
    {
        open("/form");
        const QJsonArray controls = jsonOf("{'action': 'read'}")["controls"].toArray();
        QCOMPARE(controls.size(), 8);
        QCOMPARE(controls[0].toArray(), (QJsonArray{"#a\\:b", "BUTTON", "Go on", QJsonValue(), "Go", 50, 20}));
        const QString field = controls[1][0].toString();
        QCOMPARE(field, "html:nth-child(1)>body:nth-child(2)>form:nth-child(2)>input:nth-child(1)");
        QCOMPARE(jsonOf("{'action': 'inspect', 'selector': '" + field + "'}")["element"], controls[1]);
    }

    void readsNoMoreThanItsLimitsAtAnAddressThatQtSpellsOtherwise()
    {
        m_server.pages[u"/café"_s] =
            "<p>" + QByteArray(11'999, 'x') + "🦉</p>" + QByteArray("<a hidden></a><button></button>").repeated(150);
        m_server.pages["/moved"] = SiteServer::answer("302 Found\r\nLocation: /caf%c3%a9?q=a|b");
        open("/form");
        page().load(m_server.url("/moved"));
        waitFor("/caf%c3%a9?q=a|b");
        const QJsonObject read = jsonOf("{'action': 'read'}");
        QCOMPARE(read["text"], QString(11'999, 'x'));
        QCOMPARE(read["controls"].toArray().size(), 100);
    }

    void followsALinkAndComesBack()
    {
        m_server.pages["/link"] = "<a href=/form>On</a>";
        open("/link");
        QCOMPARE(browse("{'action': 'click', 'selector': 'a'}"), dispatched);
        waitFor("/form");
        QCOMPARE(browse("{'action': 'back'}"), "Navigation requested.");
        waitFor("/link");
        QCOMPARE(browse("{'action': 'forward'}"), "Navigation requested.");
        waitFor("/form");
    }
};

QTEST_MAIN(PageActionsTest)
#include "PageActionsTest.moc"
