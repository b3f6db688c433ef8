#include "engine/turn/ReplySegment.h"

#include <algorithm>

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

QList<ReplySegment> ReplySegment::of(const Line &line)
{
    const QByteArray text = QString(line.text).toUtf8();
    QList<ReplySegment> segments;
    ReplySegment pending;
    qsizetype start = 0;
    // Blank text between two calls does not part them.
    const auto addText = [&](qsizetype end) {
        const QString message = QString::fromUtf8(text.mid(start, end - start));
        start = end;
        if (message.trimmed().isEmpty())
            return;
        if (!pending.calls.isEmpty())
            segments.append(std::exchange(pending, {}));
        segments.append({.message = message});
    };

    for (const Line::Step &step : stepsOf(line)) {
        if (step.offset > start)
            addText(std::min<qsizetype>(step.offset, text.size()));
        pending.calls.append(step);
    }
    addText(text.size());
    if (!pending.calls.isEmpty())
        segments.append(pending);
    return segments;
}

QString messageText(const Line &line)
{
    if (line.steps.isEmpty())
        return line.text;
    const auto withoutOuterLineBreaks = [](QStringView text) {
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
