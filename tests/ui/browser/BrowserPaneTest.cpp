#include "tests/RealWebEngine.h"
#include "tests/SiteServer.h"
#include "tests/WindowOver.h"
#include "tests/workspace/tabs/PaneDesk.h"

#include <QJsonArray>
#include <QSignalSpy>

static constexpr int patience = 60'000;

/// Real pages in the real window.
class BrowserPaneTest : public QObject
{
    Q_OBJECT

    RealWebEngine m_web;
    std::unique_ptr<SiteServer> site;
    std::unique_ptr<PaneDesk> test;
    std::unique_ptr<WindowOver> ui;

    TabPage *page() { return test->pane.tab()->page(); }
    QJsonValue run(const QString &body) { return resultOf(page()->web()->evaluate(body)); }
    void key(const char *keys) { QTest::keySequence(ui->window, QKeySequence(keys)); }
    QString textOf(const QString &name) { return ui->find(name) ? ui->find(name)->property("text").toString() : ""; }
    QPoint middleOf(const QString &name)
    {
        const QQuickItem *item = ui->find(name);
        return item->mapToScene(item->boundingRect().center()).toPoint();
    }
    bool shows(const QString &path)
    {
        const auto isThere = [&] { return page()->web()->url() == site->url(path) && !page()->isLoading(); };
        return QTest::qWaitFor(isThere, patience) && run(RealWebEngine::untilDrawn).isNull();
    }
    void enter(const QString &address)
    {
        key("Ctrl+L");
        ui->type(address.toUtf8());
        key("Return");
    }
    bool open(const QString &path)
    {
        enter(site->url(path).toString());
        return shows(path) && ui->paneSlidesIn();
    }

private slots:
    void init()
    {
        site = std::make_unique<SiteServer>();
        const QByteArray all = " style='position: fixed; inset: 0; width: 100%; height: 100%'";
        site->pages = {{"/link", "<title>Link</title><a href=/form title='To the form'" + all + ">On</a>"},
            {"/form", "<body style='height: 9999px'>Form<input" + all +
                          "><script>onkeydown = (event) => document.title = event.key</script>"}};
        test = std::make_unique<PaneDesk>();
        test->services.web.real = &m_web.engine;
        ui = std::make_unique<WindowOver>(test->workspace);
        QVERIFY(QTest::qWaitForWindowActive(ui->window));
    }
    void cleanup()
    {
        ui.reset();
        test.reset();
    }

    void followsLinksAndItsHistory()
    {
        QVERIFY(open("/link"));
        QCOMPARE(textOf("addressField"), "127.0.0.1");
        WebTab *first = test->pane.tab();
        QTest::mouseClick(ui->window, Qt::LeftButton, Qt::ControlModifier, middleOf("pageView"));
        QVERIFY(shows("/form"));
        QCOMPARE(test->pane.tab()->opener(), first);

        key("Ctrl+W");
        QVERIFY(shows("/link"));
        QVERIFY(open("/missing"));
        QVERIFY(!ui->find("pageFailure"));
        QVERIFY(open("/form"));
        QTest::mouseClick(ui->window, Qt::RightButton, {}, middleOf("pageBack"));
        ui->press("choose Link");
        QVERIFY(shows("/link"));
        QTest::mouseClick(ui->window, Qt::RightButton, {}, middleOf("pageForward"));
        ui->press("choose " + site->url("/form").toString());
        QVERIFY(shows("/form"));
        QTest::mouseClick(ui->window, Qt::RightButton, {}, middleOf("pageBack"));
        ui->press("returnToLauncher");
        QTRY_VERIFY(ui->find("launcher"));
    }

    void forwardFromTheLauncherBringsThePageAsItWas()
    {
        QVERIFY(open("/form"));
        ui->press("pageView");
        ui->type("owl");
        QTRY_COMPARE_WITH_TIMEOUT(page()->title(), "l", patience);
        run("scrollTo(0, 700); globalThis.resized = false; onresize = () => resized = true");

        ui->press("pageBack");
        ui->press("paneForward");
        QTRY_VERIFY(ui->find("pageView"));
        QCOMPARE(run("await new Promise(requestAnimationFrame);"
                     "return [document.querySelector('input').value, scrollY, resized]"),
            QJsonArray({"owl", 700, false}));
    }

    void theKeysOfThePaneWorkInAFieldOfThePage()
    {
        QVERIFY(open("/link"));
        ui->press("pageView");
        QVERIFY(shows("/form"));
        const auto focusField = [this] {
            ui->press("pageView");
            key("Escape");
            QTRY_COMPARE_WITH_TIMEOUT(page()->title(), "Escape", patience);
            run("document.title = 'Form'");
        };

        focusField();
        key("Ctrl+L");
        QCOMPARE(ui->find("addressField")->property("selectedText"), site->url("/form").toString());
        focusField();
        key("Ctrl+T");
        QCOMPARE(test->strip(), "page [New tab]");
        key("Ctrl+Tab");
        focusField();
        key("Ctrl+Tab");
        QCOMPARE(test->strip(), "page [New tab]");
        key("Ctrl+Tab");
        focusField();
        const QSignalSpy loads(page()->web(), &WebPage::committed);
        key("Ctrl+R");
        QTRY_COMPARE_WITH_TIMEOUT(loads.count(), 1, patience);
        QVERIFY(shows("/form"));
        focusField();
        key("Ctrl+[");
        QVERIFY(shows("/link"));
        key("Ctrl+]");
        QVERIFY(shows("/form"));
        focusField();
        key("Ctrl+W");
        QCOMPARE(test->strip(), "[New tab]");
    }

    // Pages send a comment with it. Beside them it would allow what the agent asks for.
    void controlAndReturnStayInThePage()
    {
        QVERIFY(open("/form"));
        const auto card = ui->show(
            "Item { id: card; property int count; Shortcut { sequence: 'Ctrl+Return'; onActivated: ++card.count } }");
        ui->press("addressField");
        key("Ctrl+Return");
        QCOMPARE(card->property("count"), 1);

        ui->press("pageView");
        key("Ctrl+Return");
        QTRY_COMPARE_WITH_TIMEOUT(page()->title(), "Enter", patience);
        QCOMPARE(card->property("count"), 1);
    }

    void retriesAnAddressWithoutAServer()
    {
        QVERIFY(open("/link"));
        site->close();
        enter(site->url("/form").toString());
        QTRY_COMPARE_WITH_TIMEOUT(textOf("pageFailure"), "The server refused the connection.", patience);
        QCOMPARE(textOf("addressField"), site->url("/form").toString());
        QCOMPARE(page()->title(), "Link");

        QVERIFY(site->listenAgain());
        ui->press("retryPage");
        QVERIFY(shows("/form"));
        QVERIFY(!ui->find("pageFailure"));
    }

    void aRefusedAddressKeepsTheFocusUntilEscape()
    {
        QVERIFY(open("/form"));
        ui->press("addressField");
        ui->type("two words");
        key("Return");
        QCOMPARE(textOf("pageFailure"), "Enter a valid HTTP or HTTPS address.");
        QVERIFY(ui->find("addressField")->hasActiveFocus());
        QVERIFY(ui->find("editAddress") && !ui->find("retryPage"));

        // First it closes what floats above the page.
        test->pane.setChangesOpen(true);
        key("Escape");
        QVERIFY(!test->pane.changesOpen() && ui->find("pageFailure"));
        key("Escape");
        QVERIFY(!ui->find("pageFailure"));
        QCOMPARE(textOf("addressField"), "127.0.0.1");
        key("x");
        QTRY_COMPARE_WITH_TIMEOUT(page()->title(), "x", patience);

        ui->press("pageActions");
        ui->press("focusAddress");
        QTRY_VERIFY(!ui->find("focusAddress"));
        QVERIFY(ui->find("addressField")->hasActiveFocus());
        QCOMPARE(ui->find("addressField")->property("selectedText"), site->url("/form").toString());
    }

    // Else what the user types would be added to the page's address, and go to its server.
    void aPageThatMovesOnLeavesTheAddressSelected()
    {
        QVERIFY(open("/form"));
        key("Ctrl+L");
        run("location.hash = 'on'");
        const QString moved = site->url("/form#on").toString();
        QTRY_COMPARE_WITH_TIMEOUT(ui->find("addressField")->property("selectedText"), moved, patience);
        ui->type("owl");
        run("location.hash = 'further'");
        QTRY_COMPARE_WITH_TIMEOUT(page()->address(), site->url("/form#further").toString(), patience);
        QCOMPARE(textOf("addressField"), "owl");
    }

    void aTabWithoutAPageAsksForAnAddress()
    {
        site->close();
        enter(site->url("/link").toString());
        QTRY_VERIFY_WITH_TIMEOUT(ui->find("retryPage"), patience);
        QVERIFY(ui->paneSlidesIn());
        ui->press("dismissFailure");
        QVERIFY(ui->find("emptyPage"));
        QVERIFY(!ui->find("askBrindlark")->isEnabled() && !ui->find("copyAddress")->isEnabled());

        key("Ctrl+T");
        key("Ctrl+W");
        QVERIFY(ui->find("addressField")->hasActiveFocus());
    }

    void showsOurTooltipAndMenu()
    {
        QVERIFY(open("/link"));
        QTest::mouseMove(ui->window, middleOf("pageView") - QPoint(9, 9));
        QTest::mouseMove(ui->window, middleOf("pageView"));
        QTRY_COMPARE_WITH_TIMEOUT(textOf("tooltip"), "To the form", patience);

        QVERIFY(open("/form"));
        ui->press("copyAddress");
        QCOMPARE(test->workspace.window()->notice(), "URL copied");
        QTest::mouseClick(ui->window, Qt::RightButton, {}, middleOf("pageView"));
        QTRY_VERIFY_WITH_TIMEOUT(ui->find("pagePaste"), patience);
        QVERIFY(!ui->find("pageCopy")->isEnabled());
        ui->press("pagePaste");
        QTRY_COMPARE(run("return document.querySelector('input').value"), site->url("/form").toString());
    }

    void attachesTheSelectionOrThePage()
    {
        const QString text = QString(11'999, 'x') + "🦉";
        site->pages["/long"] = "<b>" + text.toUtf8() + "</b><i>Barn owl</i>";
        QVERIFY(open("/long"));
        ui->press("askBrindlark");
        QTRY_COMPARE_WITH_TIMEOUT(test->composer.attachments().size(), 1, patience);
        QCOMPARE(test->composer.attachments()[0].text, text.chopped(2));

        run("getSelection().selectAllChildren(document.querySelector('i'))");
        ui->press("askBrindlark");
        QTRY_COMPARE_WITH_TIMEOUT(test->composer.attachments().size(), 2, patience);
        QCOMPARE(test->composer.attachments()[1].text, "Barn owl");
    }

    void thePageIsNotLaidOutAgainWhileThePaneSlidesIn()
    {
        QVERIFY(open("/link"));
        run("globalThis.widths = []; onresize = () => widths.push(innerWidth)");
        test->pane.toggleRightPane();
        QTRY_VERIFY(!ui->find("rightPane"));
        test->pane.toggleRightPane();
        QVERIFY(ui->paneSlidesIn());
        QCOMPARE(run("await new Promise(requestAnimationFrame); return widths"), QJsonArray());
    }
};

QTEST_MAIN(BrowserPaneTest)
#include "BrowserPaneTest.moc"
