#include "platform/Resources.h"
#include <QTest>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

class ResourcesTest : public QObject
{
    Q_OBJECT

private slots:
    void takesTheFolderOfAPackageBeforeTheBuild()
    {
        const QString installed = QDir::cleanPath(QCoreApplication::applicationDirPath() + "/../share/brindlark");
        QVERIFY(Resources::file("x.txt").endsWith("/resources/x.txt"));
        QVERIFY(QDir().mkpath(installed));
        QFile file(installed + "/x.txt");
        QVERIFY(file.open(QFile::WriteOnly));
        QCOMPARE(Resources::file("x.txt"), file.fileName());

        const QTemporaryDir chosen;
        qputenv("BRINDLARK_RESOURCES", chosen.path().toUtf8());
        QCOMPARE(Resources::file("x.txt"), file.fileName());
        QVERIFY(file.copy(chosen.filePath("x.txt")));
        QCOMPARE(Resources::file("x.txt"), chosen.filePath("x.txt"));
        QVERIFY(file.remove());
    }
};

QTEST_GUILESS_MAIN(ResourcesTest)
#include "ResourcesTest.moc"
