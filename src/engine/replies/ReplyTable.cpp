#include "engine/replies/ReplyTable.h"

#include "engine/replies/linesOf.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

// Backticks open a code span only when as many follow in the line. Else a lone one would swallow the other cells.
static bool holdsBackticks(qsizetype count, QStringView text)
{
    for (qsizetype start = text.indexOf(u'`'); start >= 0;) {
        const qsizetype length = leadingCount(u'`', text.sliced(start));
        if (length == count)
            return true;
        start = text.indexOf(u'`', start + length);
    }
    return false;
}

// The index of the first pipe that is neither escaped nor in a code span, or -1.
static qsizetype endOfCell(QStringView row)
{
    qsizetype openBackticks = 0;
    for (qsizetype index = 0; index < row.size(); ++index) {
        if (row[index] == u'|' && openBackticks == 0)
            return index;
        if (row[index] == u'\\') {
            ++index;
        } else if (row[index] == u'`') {
            const qsizetype length = leadingCount(u'`', row.sliced(index));
            if (openBackticks == length)
                openBackticks = 0;
            else if (openBackticks == 0 && holdsBackticks(length, row.sliced(index + length)))
                openBackticks = length;
            index += length - 1;
        }
    }
    return -1;
}

// Only the escape of a pipe belongs to the table. The others are left to the cell's Markdown.
static QString cellText(QStringView written)
{
    QString text = written.trimmed().toString();
    for (qsizetype index = text.indexOf(u'\\'); index >= 0; index = text.indexOf(u'\\', index + 1)) {
        if (QStringView(text).sliced(index).startsWith(u"\\|"))
            text.remove(index, 1);
        else
            ++index;
    }
    return text;
}

// Empty when the line is no row of a table.
static QStringList cellsOf(QStringView line)
{
    QStringView rest = line.trimmed();
    if (!rest.contains(u'|') || endOfCell(rest) < 0)
        return {};
    if (rest.startsWith(u'|'))
        rest = rest.sliced(1);
    QStringList cells;
    for (qsizetype end = endOfCell(rest); end >= 0; end = endOfCell(rest)) {
        cells.append(cellText(rest.first(end)));
        rest = rest.sliced(end + 1);
    }
    if (!rest.isEmpty())
        cells.append(cellText(rest));
    return cells;
}

// Empty when the line is not the dashes under a header.
static QList<Qt::AlignmentFlag> alignmentsOf(QStringView line)
{
    QList<Qt::AlignmentFlag> alignments;
    for (const QString &cell : cellsOf(line)) {
        const bool left = cell.startsWith(u':'), right = cell.endsWith(u':');
        const qsizetype dashes = leadingCount(u'-', QStringView(cell).sliced(left));
        if (dashes == 0 || left + dashes + right != cell.size())
            return {};
        alignments.append(!right ? Qt::AlignLeft : left ? Qt::AlignHCenter : Qt::AlignRight);
    }
    return alignments;
}

// A short row takes as many cells as the header has, so that a few kilobytes could fill the memory.
static constexpr qsizetype mostCells = 20'000;

static std::optional<ReplyTable> tableAt(qsizetype first, const QList<QStringView> &lines)
{
    const QStringList header = first + 1 < lines.size() ? cellsOf(lines[first]) : QStringList();
    if (header.isEmpty() || header.size() > mostCells)
        return std::nullopt;
    ReplyTable table{alignmentsOf(lines[first + 1]), {header}};
    if (table.alignments.size() != header.size())
        return std::nullopt;
    for (qsizetype index = first + 2; index < lines.size(); ++index) {
        QStringList row = cellsOf(lines[index]);
        if (row.isEmpty() || row.size() > header.size() || (table.rows.size() + 1) * header.size() > mostCells)
            break;
        row.resize(header.size());
        table.rows.append(row);
    }
    return table;
}

QList<ReplyTable::Part> ReplyTable::parts(const QString &prose)
{
    const QList<QStringView> lines = linesOf(prose);
    QList<Part> parts;
    parts.reserve(lines.size());
    for (qsizetype index = 0; index < lines.size();) {
        const std::optional<ReplyTable> table = tableAt(index, lines);
        parts.append(table ? Part(*table) : Part(lines[index].toString()));
        index += table ? table->rows.size() + 1 : 1;
    }
    return parts;
}

QList<double> ReplyTable::columnWidths(const QList<double> &natural, double available)
{
    QList<double> widths;
    for (const double width : natural)
        widths.append(std::clamp(std::ceil(width) + 3, 32.0, widestColumn));
    if (widths.isEmpty())
        return widths;
    const double total = widthOf(widths);
    double &widest = *std::ranges::max_element(widths);
    widest = std::max(std::min(widest, 150.0), available - (total - widest));
    return widths;
}

double ReplyTable::widthOf(const QList<double> &columns)
{
    return std::reduce(columns.begin(), columns.end()) + double(columnGap * (columns.size() - 1));
}
