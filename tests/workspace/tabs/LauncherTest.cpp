#include "tests/workspace/tabs/PaneDesk.h"

/// A desk with a launcher on the screen.
struct LauncherDesk : PaneDesk
{
    Launcher &launcher = *pane.launcher();
    WebTab &tab = *(pane.newTab(), pane.tab());
};

class LauncherTest : public QObject
{
    Q_OBJECT

private slots:
    void tellsAnAddressFromAWord_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("address");
        QTest::newRow("a word") << "owls"
                                << "";
        QTest::newRow("a path") << "src/app.ts"
                                << "";
        QTest::newRow("a host with a dot") << " example.test/a "
                                           << "https://example.test/a";
        QTest::newRow("a scheme") << "http://nas"
                                  << "http://nas";
        QTest::newRow("localhost") << "localhost:5173"
                                   << "http://localhost:5173";
        QTest::newRow("the loopback of IPv6") << "[::1]:8080"
                                              << "http://[::1]:8080";
        QTest::newRow("an escaped space") << "example.test/barn%20owl"
                                          << "https://example.test/barn%20owl";
    }
    void tellsAnAddressFromAWord()
    {
        QFETCH(QString, typed);
        LauncherDesk test;
        test.tab.setSearch(typed);
        QTEST(test.launcher.address(), "address");
    }

    void returnWaitsForTheFilesWhichWinOverAnAddress()
    {
        LauncherDesk test;
        const QString file = test.project.write("docs/owls.md");
        test.tab.setSearch("owls.md");
        test.launcher.submit();
        QCOMPARE(test.tab.kind(), TabPane::start);
        QTRY_COMPARE(test.tab.pane(), (TabPane{TabPane::document, file}));

        test.tab.travel(true);
        test.tab.setSearch("owls.test");
        test.launcher.submit();
        QTRY_COMPARE(test.tab.kind(), TabPane::page);
    }

    void anEditForgetsReturnAndSearchesAgain()
    {
        LauncherDesk test;
        test.project.write("owls.md");
        test.tab.setSearch("owl");
        test.launcher.submit();
        for (const char *typed : {"owls", "owls "}) {
            test.tab.setSearch(typed);
            QVERIFY(test.launcher.matches().isEmpty() && !test.launcher.findsNothing());
            QTRY_COMPARE(test.launcher.matches().size(), 1);
        }
        QCOMPARE(test.tab.kind(), TabPane::start);
        test.tab.setSearch("bats");
        QTRY_VERIFY(test.launcher.findsNothing());
    }

    void backFromAFileSelectsIt()
    {
        LauncherDesk test;
        for (const char *name : {"owl1", "owl2", "owl3"})
            test.project.write(name);
        test.tab.setSearch("owl");
        QTRY_COMPARE(test.launcher.matches().size(), 3);
        for (const int step : {-1, 1, 1, 1, 1, -1})
            test.launcher.moveSelection(step);
        test.launcher.submit();
        QCOMPARE(test.strip(), "[owl2]");

        test.pane.newTab();
        test.pane.select(&test.tab);
        test.tab.travel(true);
        QTRY_COMPARE(test.launcher.selection(), 1);
    }

    void searchesOnceTheFolderCanBeUsed()
    {
        PaneDesk test;
        Launcher &launcher = *test.pane.launcher();
        test.project.write("owls.md");
        test.workspace.core().guard.disconnectProject();
        test.pane.newTab();
        test.pane.tab()->setSearch("owls");
        QVERIFY(launcher.findsNothing());
        QVERIFY(test.workspace.core().guard.resolveSavedProject());
        QTRY_COMPARE(launcher.matches().size(), 1);
    }
};

QTEST_GUILESS_MAIN(LauncherTest)
#include "LauncherTest.moc"
