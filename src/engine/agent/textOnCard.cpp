/*
 * Prepares the details of an approval for display. Text that isn't the diff of an edit only has
 * its gaps marked. A diff is split into rows, rows that replace each other are paired and
 * shortened, and only then are gaps marked, row by row.
 */
#include "engine/agent/textOnCard.h"

#include "base/Cell.h"
#include "engine/agent/Approval.h"

#include <QLocale>
#include <QStringList>

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr qsizetype longRow = 1'000;
static constexpr qsizetype keptAroundChange = 40;

static QString omission(qsizetype length)
{
    return u"⋯ %1 equal characters ⋯"_s.arg(QLocale(QLocale::English).toString(length));
}

// The sign of the row stays.
static void leaveOut(qsizetype atStart, qsizetype atEnd, QString &row)
{
    // With 500 equal characters at the end, the last 460 give way to the note and the 40 next to
    // the change stay. With 300 at the start, those at 1 to 260 do.
    if (atEnd > keptAroundChange)
        row = row.chopped(atEnd - keptAroundChange) + omission(atEnd - keptAroundChange);
    if (atStart > keptAroundChange)
        row.replace(1, atStart - keptAroundChange, omission(atStart - keptAroundChange));
}

static void leaveOutCommonEnds(QString &removed, QString &added)
{
    const qsizetype shorter = std::min(removed.size(), added.size());
    if (shorter < longRow)
        return;
    const auto difference = std::mismatch(removed.cbegin() + 1, removed.cbegin() + shorter, added.cbegin() + 1);
    const qsizetype atStart = difference.first - removed.cbegin() - 1;
    // What the start has matched can't be matched again from the end. Leaving the minimum length
    // aside, "-aaa" and "+aaaa" share 3 at the start, so the rest is 0 and nothing is cut twice.
    const qsizetype rest = shorter - 1 - atStart;
    const auto end = std::mismatch(removed.crbegin(), removed.crbegin() + rest, added.crbegin());
    const qsizetype atEnd = end.first - removed.crbegin();
    leaveOut(atStart, atEnd, removed);
    leaveOut(atStart, atEnd, added);
}

// A run of removed rows is replaced by as many added ones.
static void shortenReplacedRows(QStringList &rows)
{
    for (qsizetype first = 0; first < rows.size();) {
        const auto countFrom = [&rows](qsizetype start, QChar sign) {
            const auto isOther = [sign](const QString &row) { return !row.startsWith(sign); };
            return std::find_if(rows.cbegin() + start, rows.cend(), isOther) - rows.cbegin() - start;
        };
        const qsizetype removed = countFrom(first, u'-'), added = countFrom(first + removed, u'+');
        for (qsizetype i = 0; i < removed && removed == added; ++i)
            leaveOutCommonEnds(rows[first + i], rows[first + removed + i]);
        // A row with neither sign counts 0 and 0. Without the 1 the loop would stay on it forever.
        first += std::max<qsizetype>(removed + added, 1);
    }
}

QString textOnCard(const Approval &approval)
{
    // A command can begin like a diff.
    if (approval.kind != u"edit" || !approval.details.startsWith(u"@@ "_s))
        return withGapsMarked(approval.details);
    QStringList rows = approval.details.split(u'\n');
    // The agent ends each row with a line break, also the last.
    if (rows.last().isEmpty())
        rows.removeLast();
    shortenReplacedRows(rows);
    std::ranges::transform(rows, rows.begin(), &withGapsMarked);
    return rows.join(u'\n');
}
