#include "tests/TestWorkspace.h"
#include "workspace/chats/Chats.h"
#include "workspace/tools/Tools.h"
#include "workspace/transcript/Transcript.h"

#include <QAbstractItemModelTester>
#include <QSignalSpy>

// The kinds of the rows, with what a heading or the working label says.
static QString outline(const QList<TranscriptRow> &rows)
{
    QStringList parts;
    for (const TranscriptRow &row : rows) {
        QString part = textOf(row.id.kind);
        if (const auto *activity = std::get_if<TranscriptRow::Activity>(&row.content))
            part = '[' + activity->heading.title + ']';
        else if (const auto *status = std::get_if<QString>(&row.content))
            part = '(' + *status + ')';
        else if (const auto *actions = std::get_if<TranscriptRow::Actions>(&row.content);
            actions && actions->showsResult)
            part += "+result";
        else if (const auto *failure = std::get_if<TranscriptRow::Failure>(&row.content); failure && failure->latest)
            part += "+button";
        parts.append(part);
    }
    return parts.join(' ');
}

static Line::Step step(const QString &title, int offset)
{
    return {.id = title, .offset = offset, .title = title};
}

class OpenChat : public TestWorkspace
{
public:
    TranscriptRows &rows = *workspace.transcript()->rows();
    const QAbstractItemModelTester isSound{rows.model()};

    QUuid open(const QList<Line> &lines)
    {
        const ThreadInfo chat{.folder = workspace.project()->folder(), .lines = lines};
        library.change().threads.prepend(chat);
        workspace.chats()->select(chat.id);
        return chat.id;
    }
    QString shown() const { return outline(rows.all()); }
};

class TranscriptRowsTest : public QObject
{
    Q_OBJECT

private slots:
    void aLineBecomesRows_data()
    {
        QTest::addColumn<Line>("line");
        QTest::addColumn<LineSituation>("situation");
        QTest::addColumn<QString>("rows");
        const auto row = [](const char *name, const Line &line, const LineSituation &situation, const char *rows) {
            QTest::newRow(name) << line << situation << QString(rows);
        };
        const auto live = [](const LiveTurn &turn) { return LineSituation{.isLast = true, .live = turn}; };
        const Line twoRuns{.text = "One", .actions = {"bash"}, .steps = {step("read", 0), step("bash", 3)}};
        Line denied = twoRuns, redirected = twoRuns, stopped = twoRuns;
        denied.deniedKind = "execute";
        redirected.redirected = stopped.redirected = true;
        stopped.steps[0].outcome = Line::Step::Outcome::stopped;

        row("text around a run", {.text = "A\n```\nb\n```\nC", .steps = {step("read", 12)}}, {},
            "piece piece [Reviewed project] piece actions");
        row("an opened run", twoRuns, {.expandedRuns = {1}}, "[Reviewed project] piece [Ran commands] step actions");
        row("only steps", {.actions = {"read"}}, {}, "[Reviewed project]");
        row("denied", denied, {}, "[Reviewed project] piece [Command denied] actions");
        row("redirected", redirected, {}, "[Reviewed project] piece [Changes requested] actions");
        row("a step has its own outcome", stopped, {}, "[Stopped] piece [Ran commands] actions");
        row("an empty reply that failed", {.failure = "No."}, {.isLast = true}, "failure+button");
        row("a failed reply that saved", {.text = "A", .savedFiles = {"a"}, .failure = "No."},
            {.isLastToSaveFiles = true}, "piece actions failure");

        row("nothing written yet", {}, live({"Thinking"}), "(Thinking)");
        row("being written", {.text = "A"}, live({"Writing response"}), "piece");
        row("thinking after text", {.text = "A"}, live({"Thinking"}), "piece (Thinking)");
        row("a request after text", {.text = "A"}, live({.status = "Thinking", .awaitsApproval = true}), "piece");
        row("in a run", twoRuns, live({"bash"}), "[Reviewed project] piece [Running a command]");
        row("a request of an earlier run", twoRuns, live({"bash", {"read"}, {}, true}),
            "[Waiting for approval] piece [Ran commands]");
        row("a question", twoRuns, live({"bash", {}, {"read"}, false, "Waiting"}),
            "[Reviewed project] piece [Waiting]");
    }
    void aLineBecomesRows()
    {
        QFETCH(Line, line);
        QFETCH(LineSituation, situation);
        QTEST(outline(LineCutter().rowsOf(line, situation)), "rows");
    }

    void someRowsDependOnLaterLines()
    {
        OpenChat test;
        const QUuid chat =
            test.open({{.text = "A", .savedFiles = {"a"}}, {.user = true, .text = "B", .failure = "No"}});
        QCOMPARE(test.shown(), "piece actions+result prompt failure+button");

        test.library.changeChat(chat)->lines.append(Line{.text = "C", .savedFiles = {"c"}});
        QTRY_COMPARE(test.shown(), "piece actions prompt failure piece actions+result");

        test.library.changeChat(chat)->lines.removeLast();
        for (Line &line : test.library.changeChat(chat)->lines)
            line.previousProject = true;
        QTRY_COMPARE(test.shown(), "piece actions prompt failure divider");
        QCOMPARE(test.rows.prompts()->rowCount(), 1);
    }

    void aGrowingReplyChangesOnlyItsLastRowAndNotForEveryPiece()
    {
        OpenChat test;
        const QUuid chat = test.open({{.user = true, .text = "A"}, {.text = "B\n```\nc\n```\nD"}});
        const QSignalSpy changed(test.rows.model(), &QAbstractItemModel::dataChanged);
        const QSignalSpy removed(test.rows.model(), &QAbstractItemModel::rowsRemoved);
        QElapsedTimer time;
        time.start();
        for (int piece = 0; piece < 50; ++piece) {
            test.library.changeChat(chat)->lines.last().text += "d";
            QTest::qWait(3);
        }
        QTRY_COMPARE(std::get<ReplyPiece>(test.rows.all()[3].content).lines.first().text.size(), 51);
        QVERIFY(changed.size() <= time.elapsed() / 50 + 1);
        for (const QVariantList &change : changed)
            QCOMPARE(change[0].toModelIndex().row(), 3);
        QCOMPARE(removed.size(), 0);
    }

    void aRunStaysOpenUntilTheChatIsLeft()
    {
        OpenChat test;
        const Line reply{.text = "A", .steps = {step("read", 0), step("edit", 0)}};
        const QUuid chat = test.open({reply});
        test.rows.expand(reply.id, 0, true);
        test.library.changeChat(chat)->lines.last().steps.append(step("bash", 0));
        QTRY_COMPARE(test.shown(), "[3 steps] step step step piece actions");
        // A branch has lines of the same ids.
        test.open({reply});
        QCOMPARE(test.shown(), "[2 steps] piece actions");
    }

    void onlyTheChatOfTheTurnIsLive()
    {
        OpenChat test;
        const QUuid other = test.open({{.text = "A"}});
        const QUuid chat = test.open({{.actions = {"ask_user"}}});
        test.turn.begin(chat, "Thinking");
        QTRY_COMPARE(test.shown(), "[Thinking]");
        {
            const ToolRequest question{{"Which?", "", QStringList{"This"}}, false, {}, [] { return true; }};
            const auto ask = [](ToolPrompts *prompts, ToolRequest request) -> Task<> {
                co_await prompts->requestTool(request);
            };
            Scope call(*test.workspace.window());
            call.start(ask(test.workspace.tools()->prompts(), question));
            QTRY_COMPARE(test.shown(), "[Waiting for your answer]");
        }
        test.workspace.chats()->select(other);
        QCOMPARE(test.shown(), "piece actions");
    }

    void theSearchTargetGoesByItselfOrWithItsChat()
    {
        OpenChat test;
        Transcript &transcript = *test.workspace.transcript();
        const Line line{.text = "A"};
        test.open({line});
        transcript.reveal(line.id);
        test.open({line});
        QVERIFY(transcript.searchTarget().isNull());

        transcript.reveal(line.id);
        QCOMPARE(transcript.searchTarget(), line.id);
        QTRY_VERIFY(transcript.searchTarget().isNull());
    }
};

QTEST_GUILESS_MAIN(TranscriptRowsTest)
#include "TranscriptRowsTest.moc"
