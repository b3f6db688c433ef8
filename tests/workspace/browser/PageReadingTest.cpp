#include "tests/workspace/tabs/PaneDesk.h"
#include "workspace/browser/Browser.h"

class PageReadingTest : public QObject
{
    Q_OBJECT

private slots:
    void attachesTheTextOnlyWhereItWasAskedFor_data()
    {
        QTest::addColumn<QString>("meanwhile");
        QTest::addColumn<QJsonObject>("answer");
        QTest::addColumn<int>("attached");
        QTest::addColumn<QString>("error");
        const QJsonObject text{{"value", "Hoot"}}, thrown{{"error", "No body"}};
        QTest::newRow("text") << "" << text << 1 << "";
        QTest::newRow("empty page") << "" << QJsonObject{{"value", ""}} << 1 << "";
        QTest::newRow("no body") << "" << thrown << 0 << "Could not read this page.";
        QTest::newRow("no text") << "" << QJsonObject{{"value", 1}} << 0 << "Could not read this page.";
        for (const char *meanwhile : {"other chat", "other tab", "pane hidden", "tab closed"})
            QTest::newRow(meanwhile) << meanwhile << text << 0 << "";
        QTest::newRow("other address") << "other address" << thrown << 0 << "";
    }
    void attachesTheTextOnlyWhereItWasAskedFor()
    {
        QFETCH(QString, meanwhile);
        QFETCH(QJsonObject, answer);
        PaneDesk test;
        WebTab *tab = test.openPage("https://owls.example/");
        QTRY_VERIFY(!tab->page()->isLoading());
        FakeWebView &view = *test.services.web.views.last();
        view.answer = [&](const QString &, const QJsonObject &) {
            if (meanwhile == "other chat") {
                test.chats.select(test.bats, false);
            } else if (meanwhile == "other tab") {
                test.pane.newTab();
            } else if (meanwhile == "pane hidden") {
                test.pane.hide();
            } else if (meanwhile == "tab closed") {
                test.pane.closeTab(tab);
            } else if (meanwhile == "other address") {
                view.load(QUrl("https://larks.example/"));
                view.arrive();
            }
            return answer;
        };

        test.workspace.browser()->reading()->attachText(tab);
        QCoreApplication::processEvents();
        QTEST(int(test.composer.attachments().size()), "attached");
        QTEST(test.workspace.window()->error(), "error");
        for (const Source &source : test.composer.attachments()) {
            QCOMPARE(source.name, "https://owls.example/");
            QCOMPARE(source.text, answer["value"].toString());
        }
    }
};

QTEST_GUILESS_MAIN(PageReadingTest)
#include "PageReadingTest.moc"
