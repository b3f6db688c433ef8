#include "tests/workspace/tabs/PaneDesk.h"

using Opening = void (*)(RightPane &);

class ChatTabsTest : public QObject
{
    Q_OBJECT

private slots:
    void webPagesStayAndTheTabsOfAChatLeaveWithIt()
    {
        PaneDesk test;
        WebTab *a = test.openFile("a");
        test.openPage();
        test.pane.newTab();
        test.pane.newTab();
        test.pane.tab()->setSearch("b");
        test.pane.select(a);

        test.chats.select(test.bats);
        QCOMPARE(test.strip(), "[page] New tab");
        QVERIFY(test.pane.isShown());
        test.chats.select(test.owls);
        QCOMPARE(test.strip(), "[a] page New tab New tab");
        QCOMPARE(test.pane.tab(), a);
    }

    void aHiddenPaneStaysHiddenForItsChatAlone()
    {
        PaneDesk test;
        test.openFile("a");
        test.pane.toggleRightPane();
        test.chats.select(test.bats);
        test.openFile("b");
        test.chats.select(test.owls);
        QVERIFY(!test.pane.isShown());
        test.pane.toggleRightPane();
        QCOMPARE(test.strip(), "[a]");
        test.chats.select(test.bats);
        QVERIFY(test.pane.isShown());
        QCOMPARE(test.strip(), "[b]");
    }

    void aChatThatWasLeftLongAgoGetsNewTabs()
    {
        PaneDesk test;
        const QPointer a = test.openFile("a");
        for (int left = 0; left < 5; ++left) {
            const ThreadInfo chat{.folder = test.workspace.project()->folder()};
            test.library.change().threads.append(chat);
            test.chats.select(chat.id);
            test.openFile("other");
        }
        QTRY_VERIFY(!a);
        test.chats.select(test.owls);
        QCOMPARE(test.strip(), "[a]");
    }

    void aDeletedChatTakesItsTabsAlong()
    {
        PaneDesk test;
        const QPointer a = test.openFile("a");
        test.chats.deleteChat(test.owls);
        QTRY_VERIFY(!a);
    }

    void orderSelectionAndHistoryOutliveARestart()
    {
        PaneDesk test;
        test.openFile("gone");
        test.openPage();
        WebTab *a = test.openFile("a");
        a->visit(TabPane::files);
        a->travel(true);
        test.openFile("b");
        test.pane.select(a);
        QFile::remove(test.project.path("gone"));

        const Restarted next(test);
        QVERIFY(next.pane.isShown());
        QCOMPARE(next.strip(), "[a] b");
        QCOMPARE(next.pane.tab()->history(), a->history());
    }

    void whateverOpensAHiddenPaneBringsItsTabsBack_data()
    {
        QTest::addColumn<Opening>("open");
        QTest::addColumn<QString>("strip");
        QTest::newRow("the toggle") << +[](RightPane &pane) { pane.toggleRightPane(); } << "[a] Changes";
        QTest::newRow("the address") << +[](RightPane &pane) { pane.requestAddress(); } << "a Changes [New tab]";
        QTest::newRow("a new tab") << +[](RightPane &pane) { pane.newTab(); } << "a Changes [New tab]";
        QTest::newRow("the changes") << +[](RightPane &pane) { pane.openChangesTab(); } << "a [Changes]";
        QTest::newRow("a step's file") << +[](RightPane &pane) { pane.openDocument(pane.root() + "/a"); }
                                       << "[a] Changes";
        QTest::newRow("a link") << +[](RightPane &pane) { pane.openBrowser(QUrl("https://example.test")); }
                                << "a Changes [page]";
    }
    void whateverOpensAHiddenPaneBringsItsTabsBack()
    {
        QFETCH(Opening, open);
        PaneDesk test;
        WebTab *a = test.openFile("a");
        test.pane.openChangesTab();
        test.pane.select(a);
        test.pane.toggleRightPane();

        Restarted next(test);
        QVERIFY(!next.pane.isShown());
        // Neither a visit to another chat nor a save takes the empty pane for the truth.
        next.workspace.chats()->select(test.bats);
        next.workspace.chats()->select(test.owls);
        QVERIFY(next.workspace.library()->save());
        open(next.pane);
        QVERIFY(next.pane.isShown());
        QTEST(next.strip(), "strip");
    }

    void tabsWaitForAFolderThatCannotBeUsed()
    {
        PaneDesk test;
        test.openFile("a");
        test.workspace.core().guard.disconnectProject();
        QCOMPARE(test.strip(), "");
        QCOMPARE(test.pane.root(), "");

        // What is opened meanwhile does not take their place.
        test.pane.openInNewTab(TabPane::files, {}, nullptr);
        QCOMPARE(test.strip(), "[Files]");
        test.chats.select(test.bats);
        test.chats.select(test.owls);
        QVERIFY(test.workspace.core().guard.resolveSavedProject());
        QCOMPARE(test.strip(), "[Files] a");
    }
};

QTEST_GUILESS_MAIN(ChatTabsTest)
#include "ChatTabsTest.moc"
