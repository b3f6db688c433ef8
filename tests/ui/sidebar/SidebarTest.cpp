/*
 * Drives the chat list of a real window with mouse and keys, then checks where rows stand, which
 * chat is current and what the library holds. A test makes its own SidebarWindow, so nothing
 * carries over from one test to the next. Items are found by object names built from chat titles,
 * such as "chat Chat 120", and compared by the scene position of their middles. Rows glide after a
 * change, so a position is read after settle() or with a retrying check.
 */
#include "tests/SampleChats.h"
#include "tests/TestWorkspace.h"
#include "tests/WindowOver.h"
#include "workspace/chats/Chats.h"
#include "workspace/projects/Projects.h"
#include "workspace/transcript/Transcript.h"

#include <QTcpServer>

using namespace Qt::StringLiterals;

/// The real window over 200 chats "Chat 0" to "Chat 199" in the projects "p0" to "p3".
struct SidebarWindow : TestWorkspace
{
    SampleChats sample{workspace};
    // ids[n] is the chat titled "Chat n", so a test can use the same number for the library and
    // for the row.
    QList<QUuid> ids;
    WindowOver ui{workspace};

    SidebarWindow()
    {
        // Fifty chats go to a project: 49 / 50 = 0 puts Chat 49 in p0, and Chat 50 starts p1. The
        // text with the number is the second line, which the search test relies on when it looks
        // at lines[1].
        for (int i = 0; i < 200; ++i)
            ids << sample.add(u"/p/p%1"_s.arg(i / 50), u"Chat %1"_s.arg(i), {"Hello", u"The Café no. %1."_s.arg(i)});
        settle();
    }

    // Long enough for rows to glide to their places.
    static void settle() { QTest::qWait(350); }

    // Gives scene coordinates, which the mouse functions take as they are. An item that is not
    // found gives (-1, -1) instead of a null access.
    QPoint middleOf(const QString &name)
    {
        const QQuickItem *item = ui.find(name);
        return item ? item->mapToScene(item->boundingRect().center()).toPoint() : QPoint(-1, -1);
    }
    // The right click opens the row's menu, and the choice is pressed by its object name. Settling
    // here lets callers compare positions straight away.
    void choose(const QString &row, const QString &choice)
    {
        QTest::mouseClick(ui.window, Qt::RightButton, {}, middleOf(row));
        ui.press(choice);
        settle();
    }
    void keys(const QList<Qt::Key> &keys)
    {
        for (const Qt::Key key : keys)
            QTest::keyClick(ui.window, key);
    }
    QString current() const { return library.currentChat() ? library.currentChat()->title() : QString(); }
};

class SidebarTest : public QObject
{
    Q_OBJECT

private slots:
    // Chat 120 lies in p2 (120 / 50 = 2), which is toggled beforehand, so the selection must also
    // bring back a row of a folded project. A chat chosen from outside the list is centred, give
    // or take a pixel of rounding. A clicked row must stay under the pointer, so its place is
    // taken before the click.
    void theListGoesToAChatUnlessItsRowWasClicked()
    {
        SidebarWindow test;
        test.workspace.projects()->sidebar()->toggleProject(QUrl::fromLocalFile("/p/p2"));
        test.workspace.chats()->select(test.ids[120]);
        test.settle();
        QVERIFY(std::abs(test.middleOf("chat Chat 120").y() - test.middleOf("chatList").y()) <= 1);
        const QPoint place = test.middleOf("chat Chat 126");
        test.ui.press("chat Chat 126");
        test.settle();
        QCOMPARE(test.current(), "Chat 126");
        QCOMPARE(test.middleOf("chat Chat 126"), place);
    }

    void rowsThatScrollPastThePointerDoNotStayLit()
    {
        SidebarWindow test;
        test.ui.scroll("chatList", 4);
        test.settle();
        QTest::mouseMove(test.ui.window, {700, 20});
        QVERIFY(test.middleOf("chat Chat 10").y() < test.middleOf("chatList").y());
        QTRY_VERIFY(!test.ui.find("chatActions"));
    }

    // The pinned row leaves its project for a place further up. The list has to make up for that:
    // Chat 118 stays where it was, and Chat 123 moves into the gap that Chat 122 left.
    void pinningFarDownLeavesTheRowsAboveInPlace()
    {
        SidebarWindow test;
        test.workspace.chats()->select(test.ids[120]);
        test.settle();
        const QPoint above = test.middleOf("chat Chat 118"), own = test.middleOf("chat Chat 122");
        test.choose("chat Chat 122", "pinChat");
        QVERIFY(test.library.chat(test.ids[122])->pinned);
        QCOMPARE(test.middleOf("chat Chat 118"), above);
        QCOMPARE(test.middleOf("chat Chat 123"), own);
    }

    // The pauses of 60, 30 and 40 ms are shorter than a glide, so the next change arrives while
    // rows still move. Over the two rounds the pin is switched on and off again and p0 is toggled
    // four times, so the original order must come back.
    void interruptedAnimationsLeaveEveryRowInItsPlace()
    {
        SidebarWindow test;
        const int first = test.middleOf("chat Chat 0").y();
        for (int round = 0; round < 2; ++round) {
            test.workspace.chats()->pin(test.ids[3]);
            for (const int pause : {60, 30}) {
                QTest::qWait(pause);
                test.workspace.projects()->sidebar()->toggleProject(QUrl::fromLocalFile("/p/p0"));
            }
            QTest::qWait(40);
            test.ui.scroll("chatList", round == 0 ? 2 : -4);
        }
        test.settle();
        for (int i = 0; i < 12; ++i) {
            const QString row = u"chat Chat %1"_s.arg(i);
            // Rows are 32 pixels apart, so Chat 3, which was pinned for a while, has to be back at
            // first + 96.
            QTRY_COMPARE(test.middleOf(row).y(), first + 32 * i);
            // The fade is on the row's parent item, which an interrupted animation could leave
            // half transparent.
            QTRY_COMPARE(test.ui.find(row)->parentItem()->opacity(), 1);
        }
    }

    // Folding p0 brings the heading of p1 to where Chat 0 was. p0 is still folded when it is
    // removed, yet Chat 0 must return to its old place, so restoring a project also unfolds it.
    void aProjectIsFoldedRemovedAndRestored()
    {
        SidebarWindow test;
        const QPoint firstChat = test.middleOf("chat Chat 0");
        test.ui.press("project p0");
        QTRY_VERIFY(std::abs(test.middleOf("project p1").y() - firstChat.y()) <= 2);
        test.choose("project p0", "removeProject");
        QVERIFY(!test.ui.find("project p0"));
        test.choose("heading Projects", "restoreProject");
        test.ui.press("restore");
        QTRY_COMPARE(test.middleOf("chat Chat 0"), firstChat);
        QVERIFY(!test.ui.isPopupOpen());
    }

    void rowsAndTheirButtonsAreReachedByKeys()
    {
        SidebarWindow test;
        QVERIFY(QTest::qWaitForWindowActive(test.ui.window));
        const auto isInList = [&] { return test.ui.find("chatList")->hasActiveFocus(); };
        // The limit of 40 tabs ends the loop if the list cannot be reached; the checks below then
        // fail.
        for (int tabs = 0; tabs < 40 && !isInList(); ++tabs)
            test.keys({Qt::Key_Tab});
        // The Downs lead to the row of Chat 1, Tab goes on to the row's buttons, and Space, Down
        // and Return open the menu and pick the pin.
        test.keys({Qt::Key_Down, Qt::Key_Down, Qt::Key_Down, Qt::Key_Tab, Qt::Key_Space, Qt::Key_Down, Qt::Key_Return});
        QVERIFY(test.library.chat(test.ids[1])->pinned);
        test.settle();
        // Focus has to be back in the list once the menu closes, or the next keys would go
        // elsewhere.
        QVERIFY(isInList());
        test.keys({Qt::Key_End, Qt::Key_Up, Qt::Key_Up, Qt::Key_Return});
        QCOMPARE(test.current(), "Chat 198");
    }

    void theRowOfATurnShimmersOrShowsTheHand()
    {
        SidebarWindow test;
        test.workspace.chats()->select(test.ids[0]);
        test.turn.begin(test.ids[1], "Thinking");
        QTRY_VERIFY(test.ui.find("chatWorking"));
        test.approvals.setPending({Approval()});
        // A pending approval takes the place of the working sign at once, without a retry, though
        // the turn still runs.
        QVERIFY(test.ui.find("chatWaiting") && !test.ui.find("chatWorking"));
        test.choose("chat Chat 2", "deleteChat");
        QVERIFY(!test.ui.find("alertConfirm"));
        test.approvals.setPending({});
        test.turn.stop();
        QVERIFY(!test.ui.find("chatWaiting") && !test.ui.find("chatWorking"));
    }

    void theSearchOpensAChatAtItsLine()
    {
        SidebarWindow test;
        QVERIFY(QTest::qWaitForWindowActive(test.ui.window));
        QTest::keyClick(test.ui.window, Qt::Key_K, Qt::ControlModifier);
        // The stored text reads "Café no. 17", so a match must ignore both case and accent. The
        // numbers 17 and 170 to 179 fit.
        test.ui.type("CAFE NO. 17");
        QTRY_VERIFY(test.ui.find("match Chat 170"));
        // Up from the first match goes round to the last one, Chat 179.
        test.keys({Qt::Key_Up, Qt::Key_Return});
        QTRY_COMPARE(test.current(), "Chat 179");
        QCOMPARE(test.workspace.transcript()->searchTarget(), test.library.currentChat()->lines[1].id);
        QTRY_VERIFY(!test.ui.isPopupOpen());
    }

    void markupInNamesAndMessagesFetchesNothing()
    {
        QTcpServer server;
        // The system picks a free port. An image fetched from any of the names or messages below
        // would show up here as a pending connection.
        QVERIFY(server.listen(QHostAddress::LocalHost));
        const QString markup = u"<img src=\"http://127.0.0.1:%1/x\"> & <b>y</b>"_s.arg(server.serverPort());
        SidebarWindow test;
        test.library.change().threads[0].name = markup;
        test.library.change().threads[1].lines[0].text = markup;
        test.library.change().projectNames["/p/p0"] = u"<img src=\"http://127.0.0.1:%1/p\">"_s.arg(server.serverPort());
        test.settle();
        // Hovering brings up the tooltip, one more place that displays the name.
        QTest::mouseMove(test.ui.window, test.middleOf("chat " + markup));
        QTRY_VERIFY(test.ui.find("tooltip"));
        test.workspace.window()->setSearchOpen(true);
        test.ui.type("<b>");
        // Chat 2 has no "<b>", so its absence tells that the results already belong to the typed
        // text.
        QTRY_VERIFY(!test.ui.find("match Chat 2"));
        test.settle();
        QVERIFY(test.ui.find("match " + markup) && test.ui.find("match Chat 1"));
        QVERIFY(!server.hasPendingConnections());
    }
};

QTEST_MAIN(SidebarTest)
#include "SidebarTest.moc"
