/*
 * Turns points into places in the text and back by counting columns. read() measures the rows,
 * stackRows() then records where heights depart from the usual, and top() and rowAt() search that
 * record. line() gathers the cells to be seen, on which linesIn(), placeAt() and caretAt() build.
 * Heights rest on the columns, the wide flag and the grid, so a change to any of these has to end
 * in stackRows().
 */
#include "ui/code/CodeLayout.h"

#include <algorithm>
#include <cmath>
#include <ranges>

static constexpr qsizetype unitsBetweenStops = 256;
// A word that is shaped as a whole must not end at the edge of an area.
static constexpr qsizetype columnsAround = 24;

void CodeLayout::read(const CodeSource &source, int first)
{
    m_content = source.content();
    m_columns.resize(rowCount());
    // Rows before `first` aren't searched again for wide characters, so only a read from row 0 may
    // clear the flag.
    m_hasWide &= first > 0;
    m_stops.erase(m_stops.lower_bound(first), m_stops.end());
    for (int row = first; row < rowCount(); ++row)
        m_columns[row] = source.isButton(row) ? ofButton : measure(row);
    // Stacks the rows before `first` too: the first wide character takes a column from each line,
    // which can change their line counts.
    stackRows();
}

void CodeLayout::setGrid(const Grid &grid)
{
    if (std::exchange(m_grid, grid) != grid)
        stackRows();
}

int CodeLayout::measure(int row)
{
    const QStringView text = rowText(row);
    std::vector<Cell> stops;
    stops.reserve(text.size() / unitsBetweenStops);
    qsizetype nextStop = unitsBetweenStops;
    Cell cell = Cell::at(text, 0, 0);
    for (; !cell.isEnd(); cell = cell.next(text)) {
        m_hasWide |= cell.kind == Cell::wide;
        if (cell.offset >= nextStop) {
            stops.push_back(cell);
            nextStop += unitsBetweenStops;
        }
        cell = cell.lastOfAsciiRun(text, nextStop);
    }
    if (!stops.empty())
        m_stops[row] = std::move(stops);
    return int(cell.column);
}

void CodeLayout::stackRows()
{
    m_oddRows.clear();
    m_mostColumns = 0;
    qsizetype excess = 0;
    for (int row = 0; row < rowCount(); ++row) {
        const qsizetype own =
            isButton(row) ? m_grid.buttonHeight - m_grid.rowHeight : (lineCount(row) - 1) * m_grid.lineHeight;
        if (own != 0)
            m_oddRows.push_back({row, excess += own});
        m_mostColumns = std::max(m_mostColumns, m_columns[row]);
    }
}

qreal CodeLayout::top(int row) const
{
    // The row's own entry must not count, as its extra height lies below its top.
    const auto next = std::ranges::lower_bound(m_oddRows, row, {}, &OddRow::row);
    const qsizetype excess = next == m_oddRows.begin() ? 0 : std::prev(next)->excess;
    return qreal(qsizetype(row) * m_grid.rowHeight + excess);
}

qsizetype CodeLayout::lineCount(int row) const
{
    const qsizetype columns = m_columns[row], perLine = columnsPerLine();
    if (perLine == 0 || columns <= perLine)
        return 1;
    const qsizetype full = columns / perLine, rest = columns % perLine;
    // With 80 columns per line, a wide character in columns 79 and 80 ends a row of 81, and no
    // cell begins in column 80. So one line is enough, where a narrow last character would need a
    // second.
    const bool isOverhang = rest == 1 && m_hasWide && cellFromColumn(row, columns - 1).isEnd();
    return rest == 0 || isOverhang ? full : full + 1;
}

int CodeLayout::rowAt(qreal y) const
{
    // The last row isn't searched, so it is the answer for whatever lies below.
    const auto allButLast = std::views::iota(0, rowCount() - 1);
    const auto found = std::ranges::partition_point(allButLast, [&](int row) { return top(row + 1) <= y; });
    return int(found - allButLast.begin());
}

qsizetype CodeLayout::lineAt(int row, qreal y) const
{
    const qreal firstTop = top(row) + (m_grid.rowHeight - m_grid.lineHeight) / 2;
    return std::clamp<qsizetype>(qsizetype((y - firstTop) / m_grid.lineHeight), 0, lineCount(row) - 1);
}

Cell CodeLayout::stopBefore(int row, qsizetype Cell::*measure, qsizetype value) const
{
    if (const auto stops = m_stops.find(row); stops != m_stops.end()) {
        // Stops rise in column and offset alike, so either can be searched. One equal to the value
        // still serves, as callers walk only forwards.
        const auto after = std::ranges::upper_bound(stops->second, value, {}, measure);
        if (after != stops->second.begin())
            return *std::prev(after);
    }
    return Cell::at(rowText(row), 0, 0);
}

// The first cell that begins in the column or after it.
Cell CodeLayout::cellFromColumn(int row, qsizetype column) const
{
    const QStringView text = rowText(row);
    Cell cell = stopBefore(row, &Cell::column, column);
    while (!cell.isEnd() && cell.column < column)
        cell = cell.next(text);
    return cell;
}

Cell CodeLayout::cellAt(CodePlace place) const
{
    const QStringView text = rowText(place.row);
    Cell cell = stopBefore(place.row, &Cell::offset, place.offset);
    while (!cell.isEnd() && cell.offset + cell.length <= place.offset)
        cell = cell.next(text);
    return cell;
}

// Of a line that doesn't wrap, only the cells from a little before `left` to a little after `right`.
CodeLine CodeLayout::line(int row, qsizetype index, qreal left, qreal right) const
{
    CodeLine line{.row = row, .beginsRow = index == 0, .endsRow = index == lineCount(row) - 1, .cells = {}, .end = {}};
    const qreal shift = top(row) + qreal(index * m_grid.lineHeight);
    const qreal lettersTop = shift + (m_grid.rowHeight - m_grid.lineHeight) / 2;
    // A row at 100 with two lines, 20 high and 18 more, ends at 138. Its letters begin at 101, so
    // the lines meet at 119.
    line.top = line.beginsRow ? top(row) : lettersTop;
    line.bottom = line.endsRow ? top(row + 1) : lettersTop + m_grid.lineHeight;
    line.middle = shift + m_grid.rowHeight / 2.0;

    const qsizetype perLine = columnsPerLine();
    const qsizetype from = perLine ? index * perLine : qsizetype(left / m_grid.columnWidth) - columnsAround;
    const qsizetype to = perLine ? from + perLine : qsizetype(right / m_grid.columnWidth) + columnsAround;
    const QStringView text = rowText(row);
    Cell cell = cellFromColumn(row, from);
    // Can be one more than `from`: after a wide character in columns 79 and 80, the next line
    // begins with column 81, which then stands at the left edge.
    line.firstColumn = perLine ? cell.column : 0;
    line.cells.reserve(std::clamp<qsizetype>(to - cell.column, 0, text.size() - cell.offset));
    for (; !cell.isEnd() && cell.column < to; cell = cell.next(text))
        line.cells.push_back(cell);
    line.end = cell;
    return line;
}

std::vector<CodeLine> CodeLayout::linesIn(const QRectF &area) const
{
    std::vector<CodeLine> lines;
    for (int row = rowAt(area.top()), lastRow = rowAt(area.bottom()); row <= lastRow; ++row) {
        for (qsizetype index = lineAt(row, area.top()), last = lineAt(row, area.bottom()); index <= last; ++index)
            lines.push_back(line(row, index, area.left(), area.right()));
    }
    return lines;
}

CodePlace CodeLayout::placeAt(QPointF point) const
{
    if (point.y() < 0)
        return {};
    if (point.y() >= size().height())
        return endOfRow(rowCount() - 1);
    const int row = rowAt(point.y());
    const CodeLine near = line(row, lineAt(row, point.y()), point.x(), point.x());
    const qreal column = qreal(near.firstColumn) + point.x() / m_grid.columnWidth;
    // The middle of a cell decides: over a narrow one in column 3, 3.4 gives the place before it
    // and 3.5 the one after.
    const auto after =
        std::ranges::find_if(near.cells, [&](const Cell &cell) { return column < cell.column + cell.width / 2.0; });
    return {row, after == near.cells.end() ? near.end.offset : after->offset};
}

QRectF CodeLayout::caretAt(CodePlace place) const
{
    const Cell cell = cellAt(place);
    const qsizetype perLine = columnsPerLine();
    // At the end of a row that fills two lines of 80, column 160 would belong to a third. The
    // minimum keeps the caret at the right edge of the second.
    const CodeLine own = line(place.row, perLine ? std::min(cell.column / perLine, lineCount(place.row) - 1) : 0, 0, 0);
    return {qreal(cell.column - own.firstColumn) * m_grid.columnWidth, own.top, 0, own.bottom - own.top};
}

CodePlace CodeLayout::placeOf(qsizetype position) const
{
    const QList<qsizetype> &starts = m_content.starts;
    // The last row that starts at or before the position. A position within a line break lies past
    // the row's text and is clamped to its end.
    const int row = std::max(int(std::ranges::upper_bound(starts, position) - starts.begin()) - 1, 0);
    return {row, std::clamp<qsizetype>(position - starts[row], 0, rowText(row).size())};
}
