#include "tests/RealWebEngine.h"
#include "tests/Sites.h"
#include "tests/WindowOver.h"
#include "tests/workspace/tabs/PaneDesk.h"
#include "workspace/preview/Preview.h"

#include <QSignalSpy>
#include <QStyleHints>

static constexpr int patience = 20'000;

/// The window with a real preview of what the test has written into the project.
class PreviewWindow : public PaneDesk, public WindowOver
{
public:
    ElementPicker &picker = *workspace.preview()->picker();

    explicit PreviewWindow(WebEngine &engine) : WindowOver(workspace) { services.web.real = &engine; }

    TabPage &page() { return *pane.tab()->page(); }
    bool open(const QString &path = {})
    {
        site.showSitePreview();
        if (!path.isEmpty())
            page().loadSite(path);
        const auto isStill = [this] {
            QQuickItem *view = page().web()->item();
            return !page().isLoading() && view && view->window() &&
                   view->mapToScene({view->width(), 0}).x() <= window->width();
        };
        return QTest::qWaitFor(isStill, patience) && run(QString(RealWebEngine::untilDrawn) + "; return true") == true;
    }
    /// Null while the page is being replaced.
    QJsonValue run(const QString &body)
    {
        try {
            return resultOf(page().web()->evaluate(body));
        } catch (const Problem &) {
            return {};
        }
    }
    bool comesTrue(const QString &condition)
    {
        return QTest::qWaitFor([&] { return run("return " + condition) == true; }, patience);
    }
    bool turns(const QString &color) { return comesTrue("getComputedStyle(document.body).color == '" + color + "'"); }

    /// In the window.
    QPoint middleOf(const QString &selector)
    {
        const QJsonValue box =
            run("return document.querySelector('" + selector + "').getBoundingClientRect().toJSON()");
        const QRectF rect(box["x"].toDouble(), box["y"].toDouble(), box["width"].toDouble(), box["height"].toDouble());
        return page().web()->item()->mapToScene(rect.center()).toPoint();
    }
    bool pick(const QString &selector)
    {
        press("pickElement");
        QTest::mouseClick(window, Qt::LeftButton, {}, middleOf(selector));
        return QTest::qWaitFor([this] { return !picker.isPicking(); }, patience);
    }
};

class LivePreviewTest : public QObject
{
    Q_OBJECT

    RealWebEngine m_web;

private slots:
    void swapsStylesInTheLivingPage()
    {
        PreviewWindow ui(m_web.engine);
        const QByteArray page = "<!doctype html><style>\r\n@</style><link rel=stylesheet href='a%20b.css?v=1'>"
                                "<script src=a.js></script><body style='height: 5000px'>Owls <input>";
        ui.project.write("index.html", QByteArray(page).replace("@", ""));
        ui.project.write("a b.css", "");
        ui.project.write("a.js", "'one'");
        QVERIFY(ui.open());
        ui.run("document.querySelector('input').value = 'typed'; scrollTo(0, 700)");
        QSignalSpy loads(ui.page().web(), &WebPage::started);

        ui.project.write("a.js", "'one'");
        for (const QByteArray color : {"rgb(1, 0, 0)", "rgb(2, 0, 0)"}) {
            ui.project.write("a b.css", "body { color: " + color + " }");
            QVERIFY(ui.turns(color));
        }
        for (const QByteArray color : {"rgb(3, 0, 0)", "rgb(4, 0, 0)"}) {
            ui.project.write("index.html", QByteArray(page).replace("@", "body { color: " + color + " !important }"));
            QVERIFY(ui.turns(color));
        }
        QCOMPARE(loads.size(), 0);
        QVERIFY(ui.comesTrue("document.querySelector('input').value == 'typed' && scrollY == 700"));
        QCOMPARE(ui.run("return document.querySelectorAll('link').length"), 1);
    }

    void reloadsForAnyOtherEdit_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QByteArray>("content");
        const QByteArray rule = "body { color: rgb(1, 0, 0) }";
        QTest::newRow("script") << "a.js" << QByteArray("document.body.style.color = 'rgb(1, 0, 0)'");
        QTest::newRow("imported sheet") << "imported.css" << rule;
        QTest::newRow("sheet that was missing") << "missing.css" << rule;
        QTest::newRow("one of two style blocks") << "index.html"
                                                 << "<style>" + rule + "</style>" + restOfPage;
    }
    void reloadsForAnyOtherEdit()
    {
        QFETCH(QString, file);
        QFETCH(QByteArray, content);
        PreviewWindow ui(m_web.engine);
        ui.project.write("index.html", "<style></style>" + restOfPage);
        ui.project.write("imported.css", "");
        ui.project.write("a.js", "");
        QVERIFY(ui.open());
        QSignalSpy loads(ui.page().web(), &WebPage::committed);
        ui.project.write(file, content);
        QVERIFY(ui.turns("rgb(1, 0, 0)"));
        QCOMPARE(loads.size(), 1);
    }

    void followsOnlyAPageOnTheScreen()
    {
        PreviewWindow ui(m_web.engine);
        ui.project.write("index.html", "One");
        QVERIFY(ui.open());
        QSignalSpy loads(ui.page().web(), &WebPage::started);
        const auto waitsWhile = [&](const QByteArray &text, auto &&hide, auto &&show) {
            hide();
            QTest::qWait(500);
            loads.clear();
            ui.project.write("index.html", text);
            const bool hasWaited = !loads.wait(1'200);
            show();
            return hasWaited && ui.comesTrue("document.body?.innerText == '" + text + "'");
        };
        const auto togglePane = [&] { ui.pane.toggleRightPane(); };
        const auto toggleWindow = [&] { ui.window->setVisible(!ui.window->isVisible()); };
        QVERIFY(waitsWhile("Two", togglePane, togglePane));
        QVERIFY(waitsWhile("Three", toggleWindow, toggleWindow));
    }

    void attachesAnErrorOnce()
    {
        PreviewWindow ui(m_web.engine);
        Sites::copy(Sites::todoMVC("backbone"), ui.project.path());
        QVERIFY(ui.open());
        ui.press("askToFix");
        QCOMPARE(ui.composer.draft(), "Fix this preview issue and verify the site works.");
        ui.composer.setDraft("Mine");
        ui.press("askToFix");
        QCOMPARE(ui.composer.draft(), "Mine");
        QCOMPARE(ui.composer.attachments().size(), 1);
        QCOMPARE(ui.composer.attachments().first().text,
            "JavaScript error\nLocation in preview: bower_components/underscore/underscore.js · line 1264");

        ui.composer.setDraft({});
        ui.composer.setAttachments({{}, {}, {}, {}, {}, {}});
        ui.press("askToFix");
        QCOMPARE(ui.workspace.window()->error(), "Attach up to six sources per message.");
        QCOMPARE(ui.composer.draft(), "");

        ui.turn.begin(ui.owls, "Working");
        QVERIFY(!ui.find("previewIssue"));
        ui.turn.stop();
        ui.press("dismissIssue");
        QVERIFY(!ui.find("previewIssue"));
    }

    void picksAnElement_data()
    {
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("lastLine");
        const auto row = [](const char *name, const QByteArray &body, const QString &title, const QString &lastLine) {
            QTest::newRow(name) << body << title << lastLine;
        };
        const QString top = "Element: html:nth-of-type(1) > body:nth-of-type(1) > ";
        row("third of five", "<ul><li>a<li>b<li id=it> c <br>d<li>e<li>f</ul>", "Li 3 · c d", "Visible text: c d");
        row("inside a button", "<p>a<p><button id=it><b>Go</b></button>", "P 2 · Go", "Visible text: Go");
        row("field", "<textarea id=it>secret</textarea>", "Textarea · a.html", top + "textarea:nth-of-type(1)");
        row("around an editor", "<div id=it>a<b contenteditable>secret</b></div>", "Div · a.html",
            top + "div:nth-of-type(1)");
        row("form that asks for children", "<form><input name=children><p id=it>a</form>", "P · a", "Visible text: a");
        row("deep", QByteArray("<div>").repeated(100) + "<p id=it>a", "P · a", "Visible text: a");
    }
    void picksAnElement()
    {
        QFETCH(QByteArray, body);
        PreviewWindow ui(m_web.engine);
        ui.project.write("site/index.html");
        ui.project.write(
            "site/docs/a.html", "<body onmousedown='document.title = 1' onclick='document.title = 1'>x" + body);
        QVERIFY(ui.open("docs/a.html") && ui.pick("#it"));
        QCOMPARE(ui.composer.attachments().size(), 1);
        const Source source = ui.composer.attachments().first();
        QTEST(source.name, "name");
        QTEST(source.text.section('\n', -1), "lastLine");
        QCOMPARE(source.element->page, "site/docs/a.html");
        QCOMPARE(ui.run("return [...document.querySelectorAll('" + source.element->selector +
                        "')].map((element) => element.id) + document.title"),
            "it");
    }

    void keepsTheSecondHalfOfADoubleClickFromThePage()
    {
        const auto interval = qScopeGuard([former = qApp->styleHints()->mouseDoubleClickInterval()] {
            qApp->styleHints()->setMouseDoubleClickInterval(former);
        });
        qApp->styleHints()->setMouseDoubleClickInterval(patience);
        PreviewWindow ui(m_web.engine);
        ui.project.write("index.html", "<p onmousedown='document.title = 1'>a");
        QVERIFY(ui.open() && ui.pick("p"));
        QTest::mouseClick(ui.window, Qt::LeftButton, {}, ui.middleOf("p"));
        QVERIFY(!QSignalSpy(&ui.page(), &TabPage::titleChanged).wait(300));
    }

    void saysWhenAnElementHasNoSelector()
    {
        PreviewWindow ui(m_web.engine);
        ui.project.write("index.html", QByteArray("<div>").repeated(400) + "<p>a");
        QVERIFY(ui.open() && ui.pick("p"));
        QVERIFY(ui.composer.attachments().isEmpty());
        QVERIFY(ui.workspace.window()->error().startsWith("Couldn’t identify this element."));
    }

    void highlightsScrollsAndCancels()
    {
        PreviewWindow ui(m_web.engine);
        ui.project.write("index.html", "<body style='height: 5000px'><h1 style='margin-top: 99px'>Owls</h1>");
        QVERIFY(ui.open());
        QTest::keyClick(ui.window, Qt::Key_E, Qt::ControlModifier | Qt::AltModifier);
        QTest::mouseMove(ui.window, ui.middleOf("h1"));
        QTRY_COMPARE_WITH_TIMEOUT(ui.picker.targetTag(), "h1", patience);
        const QQuickItem *highlight = ui.find("pickerHighlight");
        QVERIFY((highlight->mapToScene(highlight->boundingRect().center()) - ui.middleOf("h1")).manhattanLength() < 3);

        ui.scroll("previewPicker", 1);
        QVERIFY(!ui.find("pickerHighlight"));
        QVERIFY(ui.comesTrue("scrollY > 0"));
        QTest::keyClick(ui.window, Qt::Key_Escape);
        QVERIFY(!ui.find("previewPicker"));

        ui.press("pickElement");
        QVERIFY(ui.picker.isPicking());
        ui.page().reloadPage();
        QVERIFY(!ui.picker.isPicking() && ui.composer.attachments().isEmpty());
    }

private:
    static inline const QByteArray restOfPage = "<style>@import 'imported.css'</style>"
                                                "<link rel=stylesheet href=missing.css>Owls<script src=a.js></script>";
};

QTEST_MAIN(LivePreviewTest)
#include "LivePreviewTest.moc"
