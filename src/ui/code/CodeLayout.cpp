#include "ui/code/CodeLayout.h"

#include <algorithm>
#include <cmath>
#include <span>

static constexpr qsizetype unitsBetweenStops = 256;
// A word that is shaped as a whole must not end at the edge of an area.
static constexpr qsizetype columnsAround = 24;

void CodeLayout::read(const CodeSource &source)
{
    splice(source, 0, rowCount(), source.rowCount());
}

void CodeLayout::splice(const CodeSource &source, int first, int removed, int inserted)
{
    m_text = source.text();
    m_rows.erase(m_rows.begin() + first, m_rows.begin() + first + removed);
    m_rows.resize(m_rows.size() + inserted);
    std::rotate(m_rows.begin() + first, m_rows.end() - inserted, m_rows.end());
    Q_ASSERT(rowCount() == source.rowCount());
    for (int row = first; row < rowCount(); ++row)
        m_rows[row].span = source.span(row);
    for (int row = first; row < first + inserted; ++row) {
        m_rows[row].isButton = source.isButton(row);
        measure(row);
    }
    stackRows();
}

void CodeLayout::setGrid(const Grid &grid)
{
    if (std::exchange(m_grid, grid) != grid)
        stackRows();
}

void CodeLayout::measure(int row)
{
    const QStringView text = rowText(row);
    if (text.size() > unitsBetweenStops) {
        m_rows[row].stops = std::make_unique<std::vector<Cell>>();
        m_rows[row].stops->reserve(text.size() / unitsBetweenStops);
    }
    qsizetype nextStop = unitsBetweenStops;
    Cell cell = Cell::at(text, 0, 0);
    for (; !cell.isEnd(); cell = cell.next(text)) {
        if (cell.offset >= nextStop) {
            m_rows[row].stops->push_back(cell);
            nextStop += unitsBetweenStops;
        }
        cell = cell.lastOfAsciiRun(text, nextStop);
    }
    m_rows[row].columns = int(cell.column);
}

void CodeLayout::stackRows()
{
    m_tops.resize(m_rows.size() + 1);
    m_mostColumns = 0;
    for (int row = 0; row < rowCount(); ++row) {
        const qsizetype height =
            isButton(row) ? m_grid.buttonHeight : m_grid.rowHeight + (lineCount(row) - 1) * m_grid.lineHeight;
        m_tops[row + 1] = m_tops[row] + qreal(height);
        m_mostColumns = std::max<qsizetype>(m_mostColumns, m_rows[row].columns);
    }
}

QStringView CodeLayout::rowText(int row) const
{
    const auto [start, end] = m_rows[row].span;
    const QStringView text = QStringView(m_text).sliced(start, end - start);
    return text.endsWith(u'\r') ? text.chopped(1) : text;
}

qsizetype CodeLayout::lineCount(int row) const
{
    const qsizetype columns = m_rows[row].columns, perLine = m_grid.columnsPerLine;
    return perLine == 0 || columns <= perLine ? 1 : (columns + perLine - 1) / perLine;
}

int CodeLayout::rowAt(qreal y) const
{
    const auto below = std::ranges::upper_bound(m_tops, y);
    return std::clamp(int(below - m_tops.begin()) - 1, 0, rowCount() - 1);
}

qsizetype CodeLayout::lineAt(int row, qreal y) const
{
    const qreal firstTop = top(row) + (m_grid.rowHeight - m_grid.lineHeight) / 2;
    return std::clamp<qsizetype>(qsizetype((y - firstTop) / m_grid.lineHeight), 0, lineCount(row) - 1);
}

Cell CodeLayout::stopBefore(int row, qsizetype Cell::*measure, qsizetype value) const
{
    const auto stops = m_rows[row].stops ? std::span<const Cell>(*m_rows[row].stops) : std::span<const Cell>();
    const auto after = std::ranges::upper_bound(stops, value, {}, measure);
    return after == stops.begin() ? Cell::at(rowText(row), 0, 0) : *std::prev(after);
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
    line.top = line.beginsRow ? top(row) : lettersTop;
    line.bottom = line.endsRow ? top(row + 1) : lettersTop + m_grid.lineHeight;
    line.middle = shift + m_grid.rowHeight / 2.0;

    const qsizetype perLine = m_grid.columnsPerLine;
    const qsizetype from = perLine ? index * perLine : qsizetype(left / m_grid.columnWidth) - columnsAround;
    const qsizetype to = perLine ? from + perLine : qsizetype(right / m_grid.columnWidth) + columnsAround;
    const QStringView text = rowText(row);
    Cell cell = cellFromColumn(row, from);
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
    const auto after =
        std::ranges::find_if(near.cells, [&](const Cell &cell) { return column < cell.column + cell.width / 2.0; });
    return {row, after == near.cells.end() ? near.end.offset : after->offset};
}

QRectF CodeLayout::caretAt(CodePlace place) const
{
    const Cell cell = cellAt(place);
    const qsizetype perLine = m_grid.columnsPerLine;
    const CodeLine own = line(place.row, perLine ? std::min(cell.column / perLine, lineCount(place.row) - 1) : 0, 0, 0);
    return {qreal(cell.column - own.firstColumn) * m_grid.columnWidth, own.top, 0, own.bottom - own.top};
}

CodePlace CodeLayout::placeOf(qsizetype position) const
{
    const auto after = std::ranges::upper_bound(m_rows, position, {}, [](const Row &row) { return row.span.start; });
    const int row = std::max(int(after - m_rows.begin()) - 1, 0);
    return {row, std::clamp<qsizetype>(position - m_rows[row].span.start, 0, rowText(row).size())};
}
