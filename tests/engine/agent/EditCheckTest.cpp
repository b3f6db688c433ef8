#include "engine/agent/EditCheck.h"

#include "tests/TestFolder.h"

#include <QTest>

#include <unistd.h>

class EditCheckTest : public QObject
{
    Q_OBJECT

private slots:
    void takesOnlyPathsThatCanBeApproved_data()
    {
        QTest::addColumn<QString>("reported");
        QTest::addColumn<QString>("path");
        QTest::newRow("file") << "/p/src/a.txt"
                              << "src/a.txt";
        QTest::newRow("other project") << "/p2/a.txt"
                                       << "";
        QTest::newRow("project") << "/p/"
                                 << "";
        QTest::newRow("relative") << "a.txt"
                                  << "";
        QTest::newRow("detour") << "/p/src/../a.txt"
                                << "";
        QTest::newRow("empty piece") << "/p/src//a.txt"
                                     << "";
        QTest::newRow("zero") << QString("/p/a") + QChar(QChar::Null) << "";
        QTest::newRow("environment") << "/p/.ENV.local"
                                     << "";
        QTest::newRow("key") << "/p/server.key"
                             << "";
    }
    void takesOnlyPathsThatCanBeApproved()
    {
        QFETCH(QString, reported);
        QTEST(EditCheck::pathInside("/p", reported), "path");
    }

    void believesOnlyThePlainFile()
    {
        const TestFolder folder;
        const QString root = folder.path();
        folder.write("src/a.txt", "text");
        QVERIFY(EditCheck::holds(root, "src/a.txt", "text"));
        QVERIFY(!EditCheck::holds(root, "src/a.txt", "tex"));
        QVERIFY(!EditCheck::holds(root, "src/a.txt", "test"));
        QVERIFY(!EditCheck::holds(root, "src", ""));
        QVERIFY(!EditCheck::holds(root, "missing", ""));

        QVERIFY(QFile::link(folder.path("src/a.txt"), folder.path("link.txt")));
        QVERIFY(!EditCheck::holds(root, "link.txt", "text"));
        QVERIFY(QFile::link(folder.path("src"), folder.path("folder")));
        QVERIFY(!EditCheck::holds(root, "folder/a.txt", "text"));
        QCOMPARE(link(qPrintable(folder.path("src/a.txt")), qPrintable(folder.path("second.txt"))), 0);
        QVERIFY(!EditCheck::holds(root, "src/a.txt", "text"));
    }
};

QTEST_GUILESS_MAIN(EditCheckTest)
#include "EditCheckTest.moc"
