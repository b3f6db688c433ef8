/*
 * Cuts a reply into texts and groups of tool calls at the offsets stored in its steps, and builds
 * the plain message from the texts. A single reader moves forward through the text and never goes
 * back, so the steps are expected in the order of their offsets. The label for a refusal is chosen
 * separately, from the line's denied kind.
 */
#include "engine/turn/ReplySegment.h"

#include <limits>

using namespace Qt::StringLiterals;

// Replies from before there were steps have a list of what was done.
static QList<Line::Step> stepsOf(const Line &line)
{
    QList<Line::Step> steps = line.steps;
    if (steps.isEmpty()) {
        for (const QString &action : line.actions)
            steps.append({.id = QString::number(steps.size()), .title = action});
    }
    return steps;
}

namespace {
/// Takes a reply's text from its beginning to its end.
class TextReader
{
public:
    explicit TextReader(const GrowingText &text) : m_pieces(text.pieces()) {}

    /// What lies before an offset of a step, and has not been taken yet.
    QString takeTo(int offset)
    {
        QString taken;
        while (m_piece < m_pieces.size()) {
            const QStringView piece = m_pieces[m_piece];
            qsizetype end = m_start;
            // Units are taken whole, so an offset inside a character falls behind it: in "aé", an
            // offset of 2 takes both letters, which count 1 and 2 bytes.
            while (end < piece.size() && m_bytes < offset)
                m_bytes += bytesOf(piece[end++]);
            taken += piece.sliced(m_start, end - m_start);
            m_start = end;
            if (end < piece.size())
                break;
            ++m_piece;
            m_start = 0;
        }
        return taken;
    }

private:
    // Holding the list keeps the strings alive for the views that takeTo() makes of them.
    const QStringList m_pieces;
    qsizetype m_piece = 0;
    qsizetype m_start = 0;
    int m_bytes = 0;
};
}

QList<ReplySegment> ReplySegment::of(const Line &line)
{
    TextReader text(line.text);
    QList<ReplySegment> segments;
    ReplySegment pending;
    // Blank text between two calls does not part them.
    const auto addText = [&](const QString &message) {
        if (message.trimmed().isEmpty())
            return;
        // Calls are collected until real text follows; the exchange stores the group and leaves an
        // empty one for the next calls.
        if (!pending.calls.isEmpty())
            segments.append(std::exchange(pending, {}));
        segments.append({.message = message});
    };

    // With "Hi\n\nDone" and steps at 2 and 3, the result is "Hi", then one group of both calls,
    // then "\nDone".
    for (const Line::Step &step : stepsOf(line)) {
        addText(text.takeTo(step.offset));
        pending.calls.append(step);
    }
    addText(text.takeTo(std::numeric_limits<int>::max()));
    if (!pending.calls.isEmpty())
        segments.append(pending);
    return segments;
}

QString messageText(const Line &line)
{
    // Without steps there is nothing to cut, so the text keeps even its outer line breaks.
    if (line.steps.isEmpty())
        return line.text;
    const auto withoutOuterLineBreaks = [](QStringView text) {
        // Only line breaks are removed, because trimming all white space would destroy the
        // indentation of a first line.
        while (text.startsWith(u'\n') || text.startsWith(u'\r'))
            text = text.sliced(1);
        while (text.endsWith(u'\n') || text.endsWith(u'\r'))
            text.chop(1);
        return text.toString();
    };
    QStringList messages;
    for (const ReplySegment &segment : ReplySegment::of(line)) {
        if (segment.calls.isEmpty())
            messages.append(withoutOuterLineBreaks(segment.message));
    }
    return messages.join(u"\n\n"_s);
}

QString denialLabel(const Line &line)
{
    if (line.deniedKind.isEmpty())
        return {};
    static const QHash<QString, QString> labels{{u"execute"_s, u"Command denied"_s},
        {u"edit"_s, u"File change denied"_s}, {u"blocked"_s, u"Blocked by sandbox"_s}};
    return labels.value(line.deniedKind, u"Action denied"_s);
}
