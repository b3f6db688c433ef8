#pragma once

#include "workspace/transcript/TranscriptRow.h"

#include <QSet>

struct ReplySegment;

/// What the turn that writes a line is doing.
struct LiveTurn
{
    QString status;
    /// The ids of steps.
    QStringList pending = {};
    QStringList runningCommands = {};
    bool awaitsApproval = false;
    /// What the user reads while a tool waits for them. Empty while none does.
    QString waitingLabel = {};

    bool operator==(const LiveTurn &) const = default;
};

/// All that the rows of a line depend on beside the line itself.
struct LineSituation
{
    bool isLast = false;
    bool isLastToSaveFiles = false;
    /// For the last line that was written before the chat moved.
    std::optional<TranscriptRow::Divider> divider = {};
    std::optional<LiveTurn> live = {};
    /// The runs of tool calls that the user has opened.
    QSet<int> expandedRuns = {};

    bool operator==(const LineSituation &) const = default;
};

/// Cuts lines into rows. It remembers the last reply, so of one that grows only the last text is parsed again.
class LineCutter
{
public:
    QList<TranscriptRow> rowsOf(const Line &line, const LineSituation &situation);
    /// Of a side chat, where a reply is prose and nothing else.
    static QList<TranscriptRow> plainRowsOf(const Line &line);

private:
    struct Message
    {
        QString text;
        QList<ReplyPiece> pieces;
    };

    QList<TranscriptRow> answerOf(
        const Line &line, const QList<ReplySegment> &segments, const LineSituation &situation);
    const QList<ReplyPiece> &piecesOf(const QString &text, qsizetype segment);

    /// By the index of their segments.
    QList<Message> m_parsed;
};
