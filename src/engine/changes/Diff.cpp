/*
 * Numbers the rows of a unified diff and finds its first change. lineNumbers() goes through the
 * rows once, takes a pair of counters from each hunk header and lets countRow() advance them. A
 * header that can't be read leaves no counters, so the rows up to the next readable one stay
 * without numbers.
 */
#include "engine/changes/Diff.h"

#include <algorithm>
#include <limits>

namespace {
// The numbers that the next row would get in either file.
struct NextLines
{
    qint64 inOldFile;
    qint64 inNewFile;
};
}

bool Diff::isHunkHeader(QStringView row)
{
    return row.startsWith(u"@@ ");
}

// Of a range such as "+12,4". Nothing when counting the rows on from it could overflow.
static std::optional<qint64> startOfRange(QStringView range, qsizetype rowCount)
{
    // Drops the sign, so the range must not be empty; the callers skip empty pieces when they
    // split. In "+12,4" the digits end at the comma and give 12.
    const QStringView rest = range.sliced(1);
    const auto end = std::ranges::find_if(rest, [](QChar unit) { return unit < u'0' || unit > u'9'; });
    bool isNumber = false;
    const qint64 start = QStringView(rest.begin(), end).toLongLong(&isNumber);
    if (!isNumber || start > std::numeric_limits<qint64>::max() - rowCount)
        return std::nullopt;
    return start;
}

static std::optional<NextLines> readHunkHeader(QStringView row, qsizetype rowCount)
{
    const QList<QStringView> pieces = row.split(u' ', Qt::SkipEmptyParts);
    if (pieces.size() < 4 || pieces[3] != u"@@")
        return std::nullopt;
    const auto oldStart = startOfRange(pieces[1], rowCount), newStart = startOfRange(pieces[2], rowCount);
    if (!oldStart || !newStart)
        return std::nullopt;
    return NextLines{*oldStart, *newStart};
}

std::optional<qint64> Diff::firstNewLine(QStringView header, qsizetype rowCount)
{
    const QList<QStringView> pieces = header.split(u' ', Qt::SkipEmptyParts);
    // For "+4,0" the result is 5.
    const std::optional<qint64> start = pieces.size() < 4 ? std::nullopt : startOfRange(pieces[2], rowCount);
    // A hunk without new lines names the line before it.
    return start && pieces[2].endsWith(u",0") ? *start + 1 : start;
}

// An unchanged row moves both counters on. After "@@ -3,2 +3,2 @@" the rows " a", "-b" and "+c"
// get 3, 4 and 4. A row with another first character, such as git's note on a missing final
// newline, moves neither.
static std::optional<qint64> countRow(QStringView row, NextLines &next)
{
    if (row.startsWith(u'-'))
        return next.inOldFile++;
    if (row.startsWith(u' '))
        ++next.inOldFile;
    else if (!row.startsWith(u'+'))
        return std::nullopt;
    return next.inNewFile++;
}

QList<std::optional<qint64>> Diff::lineNumbers(const QList<QStringView> &rows, Change::Kind kind)
{
    QList<std::optional<qint64>> numbers(rows.size());
    std::optional<NextLines> hunk;
    for (qsizetype i = 0; i < rows.size(); ++i) {
        // The other kinds show the file's text from its start, so position and line number agree.
        if (kind != Change::Kind::tracked)
            numbers[i] = i + 1;
        else if (isHunkHeader(rows[i]))
            hunk = readHunkHeader(rows[i], rows.size());
        // The file has become a link or the other way round, which git tells in two parts.
        else if (rows[i].startsWith(u"diff --git "))
            hunk.reset();
        else if (hunk)
            numbers[i] = countRow(rows[i], *hunk);
    }
    return numbers;
}

int Diff::rowBeforeFirstChange(const QList<QStringView> &rows)
{
    if (rows.isEmpty() || !isHunkHeader(rows.first()))
        return 0;
    const auto change =
        std::ranges::find_if(rows, [](QStringView row) { return row.startsWith(u'+') || row.startsWith(u'-'); });
    // The first row is a header, so a change has at least index 1 and the result can't be
    // negative. With two unchanged rows after the header, the change has index 3 and the result is
    // 2.
    return change == rows.end() ? 0 : int(change - rows.begin()) - 1;
}
