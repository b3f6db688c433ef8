#include "workspace/preview/PageList.h"

#include "tests/TestFolder.h"

#include <QTest>

class PageListTest : public QObject
{
    Q_OBJECT

private slots:
    void anEarlyReturnWaitsForThePages_data()
    {
        QTest::addColumn<QString>("queryAtReturn");
        QTest::addColumn<QString>("query");
        QTest::addColumn<QStringList>("chosen");
        QTest::newRow("no query") << ""
                                  << "" << QStringList{"index.html"};
        QTest::newRow("any case") << "ABOUT"
                                  << "ABOUT" << QStringList{"about/index.html"};
        QTest::newRow("no match") << " about"
                                  << " about" << QStringList();
        QTest::newRow("typed on") << "a"
                                  << "ab" << QStringList();
    }
    void anEarlyReturnWaitsForThePages()
    {
        QFETCH(QString, queryAtReturn);
        QFETCH(QString, query);
        const TestFolder site;
        site.write("team/About.html");
        site.write("about/index.html");
        PageList list;
        QStringList chosen;
        connect(&list, &PageList::chosen, [&](const QString &path) { chosen.append(path); });
        list.setEntry(site.write("index.html"));
        list.setQuery(queryAtReturn);
        list.submit();
        list.setQuery(query);
        QTRY_VERIFY(!list.isFinding());
        QTEST(chosen, "chosen");
    }
};

QTEST_GUILESS_MAIN(PageListTest)
#include "PageListTest.moc"
