#pragma once

#include "base/Cell.h"
#include "base/CodeSource.h"

#include <QRectF>

#include <map>
#include <vector>

/// A place between two characters.
struct CodePlace
{
    int row = 0;
    /// From the row's start, in UTF-16 units.
    qsizetype offset = 0;

    auto operator<=>(const CodePlace &) const = default;
};

/// What is seen of one line on the screen. A row that wraps has several.
struct CodeLine
{
    int row = 0;
    bool beginsRow = true;
    bool endsRow = true;
    /// The first and the last line of a row also get the room above and below it.
    qreal top = 0;
    qreal bottom = 0;
    /// The height on which the letters are centred.
    qreal middle = 0;
    /// The column of the row that stands at the left edge.
    qsizetype firstColumn = 0;
    std::vector<Cell> cells;
    /// The cell after the last of `cells`.
    Cell end;
};

/// Where the rows of a source lie, counted from the corner of the text.
///
/// A row wraps at any character, so its height follows from its columns and no text is ever shaped for it. A wide
/// character that begins in the last column of a line overhangs it by one, for which a text with such characters keeps
/// a column free.
class CodeLayout
{
public:
    struct Grid
    {
        qreal columnWidth = 1;
        int rowHeight = 1;
        int lineHeight = 1;
        int buttonHeight = 1;
        /// 0 when rows don't wrap.
        qsizetype columnsPerLine = 0;

        bool operator==(const Grid &) const = default;
    };

    /// Measures the rows from `first` on; those before are as they were. The layout keeps their text, and never asks
    /// the source by itself.
    void read(const CodeSource &source, int first = 0);
    void setGrid(const Grid &grid);

    const Grid &grid() const { return m_grid; }
    const QString &text() const { return m_content.text; }
    int rowCount() const { return m_content.rowCount(); }
    QStringView rowText(int row) const { return m_content.row(row); }
    bool isButton(int row) const { return m_columns[row] == ofButton; }

    /// The size of the whole text. The width is that of the longest row as if nothing wrapped.
    QSizeF size() const { return {qreal(m_mostColumns) * m_grid.columnWidth, top(rowCount())}; }
    /// For rowCount(), the bottom of the last row.
    qreal top(int row) const;
    qreal rowHeight(int row) const { return top(row + 1) - top(row); }

    /// The nearest row. This and all that follow need at least one row.
    int rowAt(qreal y) const;
    std::vector<CodeLine> linesIn(const QRectF &area) const;
    /// The nearest place. Above the text that is its start, below it its end.
    CodePlace placeAt(QPointF point) const;
    /// As high as the place's line, and without width.
    QRectF caretAt(CodePlace place) const;
    /// The cell that the place lies in or stands before.
    Cell cellAt(CodePlace place) const;

    /// In text().
    qsizetype positionOf(CodePlace place) const { return m_content.starts[place.row] + place.offset; }
    CodePlace placeOf(qsizetype position) const;
    CodePlace endOfRow(int row) const { return {row, rowText(row).size()}; }

private:
    /// A row whose height differs from Grid::rowHeight.
    struct OddRow
    {
        int row;
        /// What this row and those before it differ by.
        qsizetype excess;
    };

    static constexpr int ofButton = -1;

    int measure(int row);
    void stackRows();
    /// 0 when rows don't wrap.
    qsizetype columnsPerLine() const
    {
        return m_grid.columnsPerLine - (m_grid.columnsPerLine > 1 && m_hasWide ? 1 : 0);
    }
    qsizetype lineCount(int row) const;
    qsizetype lineAt(int row, qreal y) const;
    CodeLine line(int row, qsizetype index, qreal left, qreal right) const;
    Cell cellFromColumn(int row, qsizetype column) const;
    Cell stopBefore(int row, qsizetype Cell::*measure, qsizetype value) const;

    Grid m_grid;
    RowedText m_content;
    /// Of each row, or `ofButton`. A file can have two million rows, so nothing else is kept for a plain one.
    std::vector<int> m_columns;
    int m_mostColumns = 0;
    /// A row has a wide character, or has had one since the whole text was read.
    bool m_hasWide = false;
    std::vector<OddRow> m_oddRows;
    /// For each long row a cell every few hundred units, from which it is walked instead of from its start.
    std::map<int, std::vector<Cell>> m_stops;
};
