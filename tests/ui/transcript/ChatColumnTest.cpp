/*
 * Opens chats in a real window and checks where their list stands while replies grow, the user
 * scrolls, jumps or selects, and a scripted agent runs. Reader joins a workspace and a window:
 * tests change the chat in library, the transcript turns it into rows, and the list that draws
 * them is measured through list(), position() and yOf(). Changes reach the screen with a later
 * frame, so tests wait with awaitFrame(), stream() or a QTRY macro before they measure.
 */
#include "tests/engine/agent/ScriptedRequests.h"
#include "tests/TestWorkspace.h"
#include "tests/WindowOver.h"
#include "ui/transcript/ReadingPosition.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/chats/Chats.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/transcript/Transcript.h"

#include <private/qinputmethod_p.h>
#include <QClipboard>
#include <qpa/qplatforminputcontext.h>
#include <QSignalSpy>

// Replies from one line to more than a window.
static QList<Line> turns(int count)
{
    QList<Line> lines;
    for (int turn = 0; turn < count; ++turn) {
        lines.append({.user = true, .text = QString("Prompt %1").arg(turn)});
        // The length looks random but is the same in each run: 1, 18, 35 and then 7 lines, as 3 *
        // 17 % 45 is 6. A turn adds two lines, so prompt n is at index 2n and its reply at 2n + 1.
        lines.append(Line{.text = QString("An owl.\n").repeated(1 + turn * 17 % 45)});
    }
    return lines;
}

static Line replyWithSteps(int count)
{
    Line reply{.text = "Done."};
    for (int step = 0; step < count; ++step)
        reply.steps.append({.id = QString::number(step), .title = "read"});
    return reply;
}

// The workspace is the first base, so it exists before the window that is built over it and
// outlives it.
class Reader : public TestWorkspace, public WindowOver
{
public:
    Reader() : WindowOver(workspace) { window->requestActivate(); }

    QUuid open(const QList<Line> &lines)
    {
        const ThreadInfo chat{.folder = workspace.project()->folder(), .lines = lines};
        library.change().threads.prepend(chat);
        workspace.chats()->select(chat.id);
        awaitFrame();
        return chat.id;
    }
    void awaitFrame()
    {
        // Asks for a frame even if nothing has changed, as otherwise no signal would come and the
        // wait would run out.
        window->update();
        QVERIFY(QSignalSpy(window, &QQuickWindow::frameSwapped).wait());
    }

    ListPlacement list() { return ListPlacement(find("transcript")); }
    ReadingPosition &position() { return *qobject_cast<ReadingPosition *>(find("readingPosition")); }
    /// The first row in sight and its y.
    std::pair<int, double> place() { return {list().rowAt(0), list().top(list().rowAt(0)).value_or(NAN)}; }
    // The row's own top with its gap added, which is where its content begins. A row without a
    // place gives NAN, and since comparisons with it are false, checks on it fail.
    double yOf(const Line &line)
    {
        const int row = workspace.transcript()->rows()->rowOf(line.id);
        return list().top(row) ? *list().top(row) + list().item(row)->property("gap").toDouble() : NAN;
    }
    QString titleOf(const QString &name) { return find(name) ? find(name)->property("title").toString() : QString(); }

    /// Adds to the last line, until the window has drawn it.
    void stream(const QString &piece = "Another owl.\n")
    {
        library.changeChat(library.content().current)->lines.last().text += piece;
        // Copied after the text has grown: the rows take it up later, from the event loop. The
        // piece has to change a row, as the wait would run out otherwise.
        const QList<TranscriptRow> before = workspace.transcript()->rows()->all();
        QTRY_VERIFY(workspace.transcript()->rows()->all() != before);
        awaitFrame();
    }
    void wheelUp(int pixels)
    {
        const QPointF point = find("transcript")->mapToScene({200, 200});
        QWheelEvent event(point, point, {0, pixels}, {0, pixels}, {}, {}, Qt::NoScrollPhase, false);
        event.setTimestamp(++m_time);
        QGuiApplication::sendEvent(window, &event);
    }
    // Shares of 0 and 1 lie 5 pixels inside the ends of the bar: at a height of 610, 0.5 gives
    // 305. Shares outside this range give points beyond these ends.
    QPoint pointOnBar(double share)
    {
        const QQuickItem *bar = find("transcriptBar");
        return bar->mapToScene({bar->width() / 2, 5 + share * (bar->height() - 10)}).toPoint();
    }
    // Waits long enough for the list to take a scroll as finished, which some tests need before
    // the reply may move it.
    void letGo()
    {
        QTest::qWait(200);
        awaitFrame();
    }

private:
    int m_time = 0;
};

class ChatColumnTest : public QObject
{
    Q_OBJECT

private slots:
    void aChatOpensAtItsEndAndAShortOneAtItsTop()
    {
        Reader test;
        test.open(turns(500));
        QCOMPARE(test.list().distanceToEnd(), 0);
        test.wheelUp(300);
        test.open(turns(300));
        QCOMPARE(test.list().distanceToEnd(), 0);
        QVERIFY(!test.position().isAway());

        test.open(turns(1));
        QCOMPARE(test.list().top(0), 22);
        for (const Qt::Key key : {Qt::Key_PageDown, Qt::Key_PageUp}) {
            QTest::keyClick(test.window, key);
            test.awaitFrame();
            QCOMPARE(test.list().top(0), 22);
        }
        QVERIFY(!test.find("transcriptBar"));
        QVERIFY(!test.find("jumpStrip"));
    }

    void aPageThatGoesBeyondTheEndLeavesNoRowOut()
    {
        Reader test;
        QList<Line> lines = turns(6);
        for (int turn = 0; turn < 8; ++turn)
            lines += turns(1);
        test.open(lines);
        for (const int way : {100, 400, 700, 900}) {
            test.wheelUp(way);
            test.awaitFrame();
            for (int page = 0; page < 3; ++page) {
                QTest::keyClick(test.window, Qt::Key_PageDown);
                test.awaitFrame();
                // The first row in sight begins at or above the top edge. A y above 0 would mean
                // an empty space where rows were left out.
                QVERIFY2(test.place().second <= 0, qPrintable(QString("From %1 above the end").arg(way)));
            }
        }
    }

    void noFrameIsDrawnWithoutTheEnd()
    {
        Reader test;
        test.open(turns(20));
        double farthest = 0;
        // Declared last, so that it goes first and ends the connection before farthest and test
        // are gone.
        const QObject watcher;
        connect(test.window, &QQuickWindow::frameSwapped, &watcher,
            [&] { farthest = std::max(farthest, std::abs(test.list().distanceToEnd())); });
        // The pieces break off inside blocks, so that text already drawn changes its form: |e|f|
        // is plain until the next piece brings |-|-| and makes it the head of a table.
        for (const char *piece : {"a\n", "b\n```js\nc\n", "d\n```\n|e|f|\n", "|-|-|\n|g|h|\n", "\ni"})
            test.stream(piece);
        test.stream(QString("A page of owls.\n").repeated(200));
        test.workspace.window()->setError("The column has less room.");
        test.window->resize(1000, 630);
        test.letGo();
        QCOMPARE(farthest, 0);
    }

    void aGrownReplyLooksLikeOneThatWasOpenedWhole()
    {
        Reader test;
        const auto picture = [&] {
            return test.window->grabWindow().copy(
                test.find("transcript")->mapRectToScene(test.find("transcript")->boundingRect()).toRect());
        };
        test.open(turns(1));
        // Within a line nothing moves, so only what has changed is drawn.
        for (const char *piece : {"It", " hoots.", "\n```js\nowl", ".hoot();"}) {
            test.stream(piece);
            const QImage grown = picture();
            // The same lines as a new chat are laid out from nothing. This chat is then the
            // current one, so the next piece grows it further.
            test.open(test.library.currentChat()->lines);
            QVERIFY2(picture() == grown, piece);
        }
    }

    void onlyAnotherBlockOfAReplyKeepsADistance()
    {
        Reader test;
        // More lines than one piece may have, so the reply is spread over several rows. Rows 1 and
        // 2 join what is above them, and row 3 keeps 12 pixels.
        test.open({{.text = QString("a\n").repeated(ReplyPiece::mostLines) + "b\n|c|\n|-|\n```\nd"}});
        for (const auto &[row, gap] : {std::pair(1, 0), {2, 0}, {3, 12}})
            QCOMPARE(test.list().item(row)->property("gap").toInt(), gap);
    }

    void nothingMovesWhileTheUserReads_data()
    {
        QTest::addColumn<QString>("way");
        for (const char *way : {"wheel", "page", "bar"})
            QTest::newRow(way) << way;
    }
    void nothingMovesWhileTheUserReads()
    {
        QFETCH(QString, way);
        Reader test;
        test.open(turns(20));
        if (way == "wheel")
            test.wheelUp(72);
        else if (way == "page")
            QTest::keyClick(test.window, Qt::Key_PageUp);
        else
            QTest::mouseClick(test.window, Qt::LeftButton, {}, test.pointOnBar(0.5));
        test.letGo();
        const auto place = test.place();
        test.stream();
        test.stream(QString("A page of owls.\n").repeated(100));
        QCOMPARE(test.place(), place);

        QTRY_VERIFY(test.find("jumpToLatest"));
        test.press("jumpToLatest");
        // The button does more than scroll: the list follows again, so new text keeps it at the
        // end.
        test.stream();
        QCOMPARE(test.list().distanceToEnd(), 0);
        QTRY_VERIFY(!test.find("jumpToLatest"));
    }

    void aSmallScrollIsUndoneOnlyByGrowthAndOnlyAfterLettingGo()
    {
        Reader test;
        test.open(turns(20));
        test.wheelUp(30);
        test.letGo();
        // Letting go alone does not bring the 30 pixels back. That takes a reply that grows, and
        // so small a distance: the 72 of the test above stays.
        QCOMPARE(test.list().distanceToEnd(), 30);

        // While the bar is held the list stays, although the reply grows and time passes. The
        // release is what lets it return to the end.
        QTest::mousePress(test.window, Qt::LeftButton, {}, test.pointOnBar(1));
        const auto place = test.place();
        test.stream("Owl.");
        test.letGo();
        QCOMPARE(test.place(), place);
        QTest::mouseRelease(test.window, Qt::LeftButton, {}, test.pointOnBar(1));
        QTRY_COMPARE(test.list().distanceToEnd(), 0);
    }

    void comingBackOrSendingFollowsAgain()
    {
        Reader test;
        const QUuid chat = test.open(turns(20));
        test.wheelUp(200);
        test.wheelUp(-195);
        test.letGo();
        test.stream();
        QCOMPARE(test.list().distanceToEnd(), 0);

        test.wheelUp(200);
        // Asks for 100 more than there is and so stops at the end, where the list follows without
        // a wait.
        test.wheelUp(-300);
        test.stream(QString("A page of owls.\n").repeated(20));
        QCOMPARE(test.list().distanceToEnd(), 0);

        test.wheelUp(500);
        test.letGo();
        // turns(1) begins with a prompt, which brings the list to the end even from 500 pixels
        // above it.
        test.library.changeChat(chat)->lines += turns(1);
        QTRY_COMPARE(test.list().distanceToEnd(), 0);
    }

    void theBarLeadsSteadilyFromEndToEnd()
    {
        Reader test;
        test.open(turns(200));
        QTest::mousePress(test.window, Qt::LeftButton, {}, test.pointOnBar(1));
        // From 0.9 down to -0.1, the last of them above the bar, where the share stays 0. The
        // first row has to fall with each step until it is 0, although the rows differ in height.
        for (int step = 9; step >= -1; --step) {
            const int former = test.place().first;
            QTest::mouseMove(test.window, test.pointOnBar(step / 10.0));
            test.awaitFrame();
            QVERIFY(test.place().first < former || former == 0);
            QVERIFY(std::abs(test.position().shareAbove() - std::max(step, 0) / 10.0) < 0.05);
        }
        QCOMPARE(test.list().top(0), 22);
        QTest::mouseRelease(test.window, Qt::LeftButton, {}, test.pointOnBar(1.1));
        test.awaitFrame();
        QCOMPARE(test.list().distanceToEnd(), 0);
    }

    void aSelectionScrollsTheListToTheEndsOfItsText()
    {
        Reader test;
        const QString owls = "First owl.\n" + QString("An owl.\n").repeated(60) + "Last owl.";
        test.open(turns(3) << Line{.text = owls} << turns(3));
        test.position().scrollTo(0.5);
        test.letGo();
        const auto place = [&](double y) { return test.find("transcript")->mapToScene({300, y}).toPoint(); };
        // The pointer is held 20 pixels above the list and then 20 below it. Nothing moves it any
        // more, so the list has to scroll by itself until the selection reaches the first or last
        // line.
        for (const auto &[y, end] :
            {std::pair(-20.0, "First owl."), std::pair(test.list().height() + 20, "Last owl.")}) {
            QTest::mousePress(test.window, Qt::LeftButton, {}, place(200));
            QTest::mouseMove(test.window, place(y));
            QTRY_VERIFY(test.window->activeFocusItem()->property("selectedText").toString().contains(end));
            QTest::mouseRelease(test.window, Qt::LeftButton, {}, place(y));
        }
    }

    void whatIsTypedAfterASelectionGoesIntoTheMessage()
    {
        Reader test;
        test.open(turns(1));
        test.workspace.composer()->setDraft("Why");
        const QPoint point = test.find("transcript")->mapToScene({300, 100}).toPoint();
        // A double click selects a word and gives the focus to the message. Copying must not touch
        // the draft, while typing and pasting go on to it.
        QTest::mouseDClick(test.window, Qt::LeftButton, {}, point);
        QVERIFY(test.window->activeFocusItem()->inherits("PaintedMessage"));
        QTest::keySequence(test.window, QKeySequence::Copy);
        QCOMPARE(test.workspace.composer()->draft(), "Why");
        test.type(" an ");
        QTest::mouseDClick(test.window, Qt::LeftButton, {}, point);
        QTest::keySequence(test.window, QKeySequence::Paste);
        QCOMPARE(test.workspace.composer()->draft(), "Why an " + QGuiApplication::clipboard()->text());
    }

    void anInputMethodGetsTheFirstKeyThatIsTypedAfterASelection()
    {
        struct Composing : QPlatformInputContext
        {
            QList<int> keys;

            bool filterEvent(const QEvent *event) override
            {
                keys.append(static_cast<const QKeyEvent *>(event)->key());
                // Says that the input method has taken the key, so no letter may reach the draft.
                return true;
            }
        } composing;
        Reader test;
        test.open(turns(1));
        QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = &composing;
        for (const Qt::Key key : {Qt::Key_Dead_Acute, Qt::Key_G}) {
            // Selects again in each round, so that both keys come as the first after a selection:
            // a dead key, which has no text, and a letter.
            const QPoint point = test.find("transcript")->mapToScene({300, 100}).toPoint();
            QTest::mouseDClick(test.window, Qt::LeftButton, {}, point);
            QKeyEvent press(QEvent::KeyPress, key, {}, key == Qt::Key_G ? "g" : "");
            QCoreApplication::sendEvent(test.window, &press);
        }
        // Taken back before the first check, as a check that fails returns at once and Qt would
        // keep a pointer to a local variable.
        QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = nullptr;
        QVERIFY(test.find("message")->hasActiveFocus());
        QCOMPARE(composing.keys, QList<int>({Qt::Key_Dead_Acute, Qt::Key_G}));
        QCOMPARE(test.workspace.composer()->draft(), "");
    }

    void aSearchHitIsShownAndLitForAMoment()
    {
        Reader test;
        const QList<Line> lines = turns(100);
        const QUuid chat = test.open(lines);
        // Without a chat there is no list yet when the hit is chosen.
        test.workspace.chats()->select();
        test.awaitFrame();
        test.workspace.chats()->select(chat);
        test.workspace.transcript()->reveal(lines[61].id);
        test.awaitFrame();
        // The share of 0.15 counts from 46 above the list: at a height of 554 it is 0.15 * 600 -
        // 46 = 44. Half a pixel is left for rounding.
        const double y = 0.15 * (test.list().height() + 46) - 46;
        QVERIFY(std::abs(test.yOf(lines[61]) - y) <= 0.5);
        QVERIFY(test.find("searchHighlight"));
        QTRY_VERIFY(!test.find("searchHighlight"));
        QVERIFY(std::abs(test.yOf(lines[61]) - y) <= 0.5);
    }

    void theStripLeadsToAPromptAndMarksIt()
    {
        Reader test;
        const QList<Line> lines = turns(30);
        test.open(lines);
        const QQuickItem *strip = test.find("jumpStrip");
        QCOMPARE(strip->property("active"), 29);

        // 30 marks of 10 pixels take 300 and stand in the middle of the strip. The fifth covers 40
        // to 50, so 45 is its centre, and its prompt is lines[8].
        const QPoint fifth = strip->mapToScene({9, (strip->height() - 300) / 2 + 45}).toPoint();
        QTest::mouseMove(test.window, fifth);
        QTRY_VERIFY(test.find("promptPreview"));
        QTest::mouseClick(test.window, Qt::LeftButton, {}, fifth);
        const double height = test.list().height();
        QTRY_VERIFY(std::abs(test.yOf(lines[8]) - (72 / height * (height + 46) - 46)) <= 0.5);
        QTRY_COMPARE(strip->property("active"), 4);
        test.wheelUp(200);
        QTRY_COMPARE(strip->property("active"), 3);

        // The marks follow again only when the pointer has left them, and the keyboard begins at the active one.
        QTest::qWait(100);
        QTest::mouseMove(test.window, {700, 300});
        QTRY_COMPARE(test.find("promptMarks")->property("currentIndex"), 3);
        QTRY_VERIFY(!test.find("promptPreview"));
        // The keyboard enters at mark 3, Up goes to 2, and Return leads to its prompt, lines[4].
        QTest::keyClick(test.window, Qt::Key_Backtab);
        QTest::keyClick(test.window, Qt::Key_Up);
        QVERIFY(test.window->activeFocusItem()->property("visualFocus").toBool());
        QTest::keyClick(test.window, Qt::Key_Return);
        QTRY_VERIFY(test.yOf(lines[4]) < 40);
    }

    void theMarksOfALongChatScrollToTheActiveOne()
    {
        Reader test;
        test.open(turns(500));
        const ListPlacement track(test.find("promptMarks"));
        QTRY_COMPARE(track.distanceToEnd(), 0);
        test.position().scrollTo(0.5);
        QTRY_COMPARE(track.top(test.position().activePrompt()), 0);
        test.open(turns(200));
        QTRY_COMPARE(track.distanceToEnd(), 0);
        test.open(turns(70));
        QTRY_COMPARE(track.top(0), 0);
    }

    void aCommandIsFollowedFromItsRequestToItsEnd()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The packages of the scripted agent are missing.");
        Reader test;
        // The last step keeps the agent busy for a minute, so that the run does not end by itself
        // while the test looks at it.
        test.send("[{'update': {'sessionUpdate': 'tool_call', 'toolCallId': 'a', 'title': 'bash'}}, " +
                  ScriptedRequests::command("a", "make") + "{'answers': 1}, {'wait': 60000}]");
        const QUuid request = test.request();
        QTRY_COMPARE(test.titleOf("activity"), "Waiting for approval");
        test.press("activity");
        QTRY_VERIFY(test.find("step"));

        test.workspace.chats()->select();
        QTRY_VERIFY(test.titleOf("backgroundRun").startsWith("Review command"));
        QTRY_VERIFY(!test.find("decisionCard"));
        // Escape belongs to the chat on the screen.
        QTest::keyClick(test.window, Qt::Key_Escape);
        test.awaitFrame();
        test.press("backgroundRun");
        QTRY_VERIFY(!test.find("backgroundRun"));
        QVERIFY(!test.find("step"));

        test.workspace.approvals()->decisions()->decide(request, true, UserDecisions::EditScope::once);
        // That the command goes on proves that the Escape pressed without the chat did not stop
        // it.
        QTRY_COMPARE(test.titleOf("activity"), "Running a command");
        QTest::keyClick(test.window, Qt::Key_Escape);
        QVERIFY(!test.turn.isRunning());
        QTRY_COMPARE(test.titleOf("activity"), "Stopped");
    }

    void aStopWhileTheModelThinksLeavesAMark()
    {
        if (!ScriptedInstallation::isPossible())
            QSKIP("The packages of the scripted agent are missing.");
        Reader test;
        test.send("[{'wait': 60000}]");
        // Escape needs an agent to stop, which is there some time after the message is sent.
        QTRY_VERIFY(test.turn.agent());
        QTest::keyClick(test.window, Qt::Key_Escape);
        QVERIFY(!test.turn.isRunning());
        QTRY_COMPARE(test.titleOf("activity"), "Stopped");
    }

    void aStepOpensItsFileIfThatIsInTheProject_data()
    {
        QTest::addColumn<QString>("path");
        QTest::addColumn<bool>("isOfAnother");
        QTest::addColumn<bool>("opens");
        QTest::newRow("in the project") << "src/owl.ts" << false << true;
        QTest::newRow("in a former project") << "src/owl.ts" << true << false;
        QTest::newRow("absolute") << "/etc/hosts" << false << false;
        QTest::newRow("beside the project") << "../owl.ts" << false << false;
    }
    void aStepOpensItsFileIfThatIsInTheProject()
    {
        QFETCH(QString, path);
        QFETCH(bool, isOfAnother);
        QFETCH(bool, opens);
        Reader test;
        // src/owl.ts is written in each case, so what decides is the path and the project of the
        // reply, and not whether there is a file.
        const QString file = test.project.write("src/owl.ts");
        Line reply = replyWithSteps(1);
        reply.steps[0].file = path;
        reply.previousProject = isOfAnother;
        test.open({reply});
        test.press("activity");
        test.letGo();
        QVERIFY(test.find("step"));
        QCOMPARE(bool(test.find("stepFile")), opens);
        if (!opens)
            return;
        QTRY_COMPARE(test.find("step")->opacity(), 1);
        test.press("stepFile");
        QVERIFY(test.workspace.pane()->tab());
        QCOMPARE(test.workspace.pane()->tab()->path(), file);
    }

    void aRunOpensBelowItsHeadingAndOnlyItsVisibleStepsAreBuilt_data()
    {
        QTest::addColumn<int>("steps");
        QTest::newRow("that slides") << 5;
        QTest::newRow("that only fades") << 2'000;
    }
    void aRunOpensBelowItsHeadingAndOnlyItsVisibleStepsAreBuilt()
    {
        QFETCH(int, steps);
        Reader test;
        const Line reply = replyWithSteps(steps);
        test.open(turns(5) + QList{reply} + turns(5));
        test.workspace.transcript()->reveal(reply.id);
        test.awaitFrame();
        const double y = test.yOf(reply);
        const int rows = test.list().count();

        test.press("activity");
        test.letGo();
        // A step is a row of the list, so opening adds as many rows as there are steps. Fewer than
        // 60 items for 2,000 steps shows that rows out of sight are not built.
        QCOMPARE(test.list().count(), rows + steps);
        QCOMPARE(test.yOf(reply), y);
        QVERIFY(test.find("step row")->parentItem()->childItems().size() < 60);
        test.press("activity");
        QTRY_COMPARE(test.list().count(), rows);
        test.awaitFrame();
        QCOMPARE(test.yOf(reply), y);
    }

    void aRunThatOpensAtTheEndKeepsItsHeadingInSight_data()
    {
        QTest::addColumn<int>("steps");
        QTest::addColumn<bool>("fits");
        QTest::newRow("that fits") << 5 << true;
        QTest::newRow("that slides") << 30 << false;
        QTest::newRow("that only fades") << 2'000 << false;
    }
    void aRunThatOpensAtTheEndKeepsItsHeadingInSight()
    {
        QFETCH(int, steps);
        QFETCH(bool, fits);
        Reader test;
        const Line reply = replyWithSteps(steps);
        test.open(turns(5) + QList{reply});
        test.press("activity");
        QTRY_COMPARE(test.position().openingRow(), -1);
        test.awaitFrame();
        QVERIFY(test.yOf(reply) >= 0);
        // Five steps fit below the heading and the list stays at its end. With 30 the heading
        // would leave the window, so the list gives up the end and counts as away.
        QCOMPARE(test.list().distanceToEnd() == 0, fits);
        QCOMPARE(test.position().isAway(), !fits);
    }

    void aPastedLogIsBuiltOnlyWhereItIsInSight()
    {
        Reader test;
        QStringList log;
        for (int line = 0; line < 5'000; ++line)
            log.append(QString("Owl %1").arg(line));
        test.open({{.user = true, .text = log.join("\r\n")}});
        QVERIFY(!test.list().item(0));
        QStringList parts;
        // std::get throws for a row of another kind, so this also checks that the log makes prompt
        // rows alone. Joined again, the parts lack no line, and \r\n has become \n.
        for (const TranscriptRow &row : test.workspace.transcript()->rows()->all())
            parts.append(std::get<TranscriptRow::Prompt>(row.content).part);
        QCOMPARE(parts.join('\n'), log.join('\n'));

        test.press("copyMessage");
        QCOMPARE(QGuiApplication::clipboard()->text(), log.join("\r\n"));
    }

    void tabGoesBackThroughTheRowsAndKeepsTheFocusInSight()
    {
        Reader test;
        QList<Line> lines;
        for (int line = 0; line < 30; ++line)
            lines.append(Line{.actions = {"read"}});
        test.open(lines);
        // Enters the list at its last row. Each further press has to move up by one row, and a y
        // of 0 or more means that the row with the focus is not cut off at the top.
        QTest::keyClick(test.window, Qt::Key_Backtab);
        for (int row = 29; row >= 0; --row) {
            QVERIFY(test.list().item(row)->isAncestorOf(test.window->activeFocusItem()));
            QVERIFY(test.yOf(lines[row]) >= 0);
            QTest::keyClick(test.window, Qt::Key_Backtab);
            test.awaitFrame();
        }
    }

    void anErrorStaysUntilItIsDismissed()
    {
        Reader test;
        test.workspace.window()->setError("<b>No</b>");
        test.awaitFrame();
        QVERIFY(test.find("error"));
        test.press("dismissError");
        // The button clears the error itself and not just the item that shows it.
        QCOMPARE(test.workspace.window()->error(), "");
        QVERIFY(!test.find("error"));
    }
};

QTEST_MAIN(ChatColumnTest)
#include "ChatColumnTest.moc"
