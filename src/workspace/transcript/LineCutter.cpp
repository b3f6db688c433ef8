#include "workspace/transcript/LineCutter.h"

#include "engine/replies/linesOf.h"
#include "engine/turn/ReplySegment.h"

#include <algorithm>

using namespace Qt::StringLiterals;

static TranscriptRow rowOf(const Line &line, int number, TranscriptRow::Content content)
{
    return {.id = {line.id, TranscriptRow::Kind(content.index()), number}, .content = std::move(content)};
}

static QList<TranscriptRow> withEndsMarked(QList<TranscriptRow> rows)
{
    if (!rows.isEmpty())
        rows.first().beginsLine = rows.last().endsLine = true;
    return rows;
}

// A pasted log is cut at line ends, so that no row is slow to make. What people write by hand stays in one piece.
static QStringList partsOf(const QString &prompt)
{
    QStringList parts, lines;
    qsizetype characters = 0;
    for (const QStringView line : linesOf(prompt)) {
        if (lines.size() >= ReplyPiece::mostLines || characters >= ReplyPiece::mostCharacters) {
            parts.append(std::exchange(lines, {}).join(u'\n'));
            characters = 0;
        }
        lines.append(line.toString());
        characters += line.size();
    }
    return parts << lines.join(u'\n');
}

static QList<TranscriptRow> promptOf(const Line &line)
{
    const QStringList parts = partsOf(line.text);
    QList<TranscriptRow> rows;
    for (int index = 0; index < parts.size(); ++index) {
        const TranscriptRow::Prompt prompt{
            .text = line.text,
            .created = line.created,
            .hasFailure = !line.failure.isEmpty(),
            .part = parts[index],
            .isFirst = index == 0,
            .isLast = index == parts.size() - 1,
            .showsSources = index == 0 && !line.sources.isEmpty(),
        };
        rows.append(rowOf(line, index, prompt));
    }
    return rows;
}

static bool isRun(const ReplySegment &segment)
{
    return !segment.calls.isEmpty();
}

static bool isWaitingForUser(const LiveTurn &turn)
{
    return turn.awaitsApproval || !turn.waitingLabel.isEmpty();
}

static QString labelOfLastRun(const Line &line, const std::optional<LiveTurn> &turn)
{
    if (turn && !turn->waitingLabel.isEmpty())
        return turn->waitingLabel;
    // Then the steps tell it themselves.
    if (std::ranges::any_of(line.steps, [](const Line::Step &step) { return step.outcome.has_value(); }))
        return {};
    return line.redirected ? u"Changes requested"_s : denialLabel(line);
}

static TurnActivity activityAt(
    qsizetype index, const QList<ReplySegment> &segments, const Line &line, const std::optional<LiveTurn> &turn)
{
    TurnActivity activity{segments[index].calls};
    if (std::none_of(segments.begin() + index + 1, segments.end(), isRun))
        activity.special = labelOfLastRun(line, turn);
    if (!turn)
        return activity;
    activity.pending = turn->pending;
    if (turn->waitingLabel.isEmpty())
        activity.runningCommands = turn->runningCommands;
    if (!isWaitingForUser(*turn) && index == segments.size() - 1)
        activity.live = TurnActivity::liveTitle(turn->status, line.actions);
    return activity;
}

const QList<ReplyPiece> &LineCutter::piecesOf(const QString &text, qsizetype segment)
{
    if (segment >= m_parsed.size())
        m_parsed.resize(segment + 1);
    if (m_parsed[segment].text != text)
        m_parsed[segment] = {text, ReplyPiece::of(text)};
    return m_parsed[segment].pieces;
}

QList<TranscriptRow> LineCutter::answerOf(
    const Line &line, const QList<ReplySegment> &segments, const LineSituation &situation)
{
    QList<TranscriptRow> rows;
    int pieces = 0, runs = 0, steps = 0;
    for (qsizetype index = 0; index < segments.size(); ++index) {
        if (!isRun(segments[index])) {
            for (const ReplyPiece &piece : piecesOf(segments[index].message, index))
                rows.append(rowOf(line, pieces++, piece));
            continue;
        }
        const TurnActivity activity = activityAt(index, segments, line, situation.live);
        const int run = runs++, count = int(activity.steps.size());
        const bool isExpanded = situation.expandedRuns.contains(run);
        rows.append(rowOf(line, run, TranscriptRow::Activity{activity.heading(), run, isExpanded}));
        const QList<ActivityStep> shown = isExpanded ? activity.rows() : QList<ActivityStep>();
        for (int step = 0; step < shown.size(); ++step) {
            const bool opensFile = !line.previousProject && ToolStep::isInProject(shown[step].file);
            rows.append(rowOf(line, steps + step, TranscriptRow::Step{shown[step], run, step, count, opensFile}));
        }
        steps += count;
    }
    if (!situation.live && !line.text.isEmpty()) {
        const bool showsResult = situation.isLastToSaveFiles && !line.previousProject && line.failure.isEmpty();
        rows.append(rowOf(line, 0, TranscriptRow::Actions{line.modelRequests, showsResult}));
    }
    return rows;
}

// Arriving text shows by itself that work goes on, and so does the heading of a run.
static bool needsWorkingLabel(const LiveTurn &turn, const QList<ReplySegment> &segments)
{
    const bool endsInRun = !segments.isEmpty() && isRun(segments.last());
    return !isWaitingForUser(turn) && turn.status != u"Writing response"_s && !endsInRun;
}

static TranscriptRow::Failure failureOf(const Line &line, bool isLast)
{
    return {
        .reason = line.failure,
        .latest = isLast && !line.previousProject,
        .isPrompt = line.user,
        .hasBuildIssue = line.buildIssue.has_value(),
        .referencePath = line.localReference ? line.localReference->path : QString(),
    };
}

QList<TranscriptRow> LineCutter::rowsOf(const Line &line, const LineSituation &situation)
{
    const bool isAnswer = !line.user && (!line.text.isEmpty() || !line.actions.isEmpty());
    const QList<ReplySegment> segments = isAnswer ? ReplySegment::of(line) : QList<ReplySegment>();

    QList<TranscriptRow> rows;
    if (line.user)
        rows = promptOf(line);
    if (isAnswer)
        rows = answerOf(line, segments, situation);
    if (situation.live && needsWorkingLabel(*situation.live, segments))
        rows.append(rowOf(line, 0, situation.live->status));
    if (!line.failure.isEmpty())
        rows.append(rowOf(line, 0, failureOf(line, situation.isLast)));
    if (situation.divider)
        rows.append(rowOf(line, 0, *situation.divider));
    return withEndsMarked(std::move(rows));
}

QList<TranscriptRow> LineCutter::plainRowsOf(const Line &line)
{
    if (line.user)
        return withEndsMarked(promptOf(line));
    QList<TranscriptRow> rows;
    for (const ReplyPiece &piece : ReplyPiece::ofProse(line.text))
        rows.append(rowOf(line, int(rows.size()), piece));
    return withEndsMarked(std::move(rows));
}
