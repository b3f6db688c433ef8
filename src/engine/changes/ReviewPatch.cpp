/*
 * Turns the text of a change into rows for review, walking its lines once while `expected` keeps
 * the next line number of the new file. A hunk header that starts beyond it becomes a fold, and
 * signs are split from the code. The rows point into the text, which has to outlive them.
 */
#include "engine/changes/ReviewPatch.h"

#include "engine/changes/Diff.h"

#include <algorithm>

// Git's "\ No newline at end of file", and the footer of a text that was cut short.
static bool isRemark(QStringView line)
{
    return line.startsWith(u'\\') || line.startsWith(u"Preview limited");
}

static bool startsWithSign(QStringView line)
{
    return !line.isEmpty() && QStringView(u"+- ").contains(line.front());
}

QList<ReviewPatch::Row> ReviewPatch::lines(const QString &text, Change::Kind kind)
{
    const QList<QStringView> lines = QStringView(text).split(u'\n');
    const QList<std::optional<qint64>> numbers = Diff::lineNumbers(lines, kind);
    const bool hasHunks = kind == Change::Kind::tracked && std::ranges::any_of(lines, &Diff::isHunkHeader);

    QList<Row> rows;
    qint64 expected = 1;
    for (int id = 0; id < lines.size(); ++id) {
        const QStringView line = lines[id];
        const std::optional<qint64> number = numbers[id];
        if (hasHunks && Diff::isHunkHeader(line)) {
            const qint64 first = Diff::firstNewLine(line, lines.size()).value_or(expected);
            if (expected < first)
                rows.append({.id = id, .hidden = Lines{expected, first}});
            expected = first;
        } else if (number || !hasHunks || isRemark(line)) {
            const bool hasSign = number && kind != Change::Kind::preview && startsWithSign(line);
            const QChar sign = hasSign ? line.front() : QChar();
            rows.append({id, number, line.sliced(hasSign ? 1 : 0), sign});
            // A removed line is not in the new file, so it must not move the count.
            if (number && sign != u'-')
                expected = *number + 1;
        }
    }
    return rows;
}
