#pragma once

#include "base/Cell.h"
#include "base/CodeSource.h"

#include <QRectF>

#include <memory>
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
/// character that begins in the last column of a line overhangs it by one.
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

    /// Measures all rows. The layout keeps their text, and never asks the source by itself.
    void read(const CodeSource &source);
    /// Measures only the inserted rows.
    void splice(const CodeSource &source, int first, int removed, int inserted);
    void setGrid(const Grid &grid);

    const Grid &grid() const { return m_grid; }
    const QString &text() const { return m_text; }
    int rowCount() const { return int(m_rows.size()); }
    /// Without a carriage return at its end.
    QStringView rowText(int row) const;
    bool isButton(int row) const { return m_rows[row].isButton; }

    /// The size of the whole text. The width is that of the longest row as if nothing wrapped.
    QSizeF size() const { return {qreal(m_mostColumns) * m_grid.columnWidth, m_tops.back()}; }
    /// For rowCount(), the bottom of the last row.
    qreal top(int row) const { return m_tops[row]; }
    qreal rowHeight(int row) const { return m_tops[row + 1] - m_tops[row]; }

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
    qsizetype positionOf(CodePlace place) const { return m_rows[place.row].span.start + place.offset; }
    CodePlace placeOf(qsizetype position) const;
    CodePlace endOfRow(int row) const { return {row, rowText(row).size()}; }

private:
    /// Small, because a file can have two million.
    struct Row
    {
        CodeSource::Span span;
        int columns = 0;
        bool isButton = false;
        /// A cell every few hundred units, from which a long row is walked instead of from its start. Null for a short
        /// row.
        std::unique_ptr<std::vector<Cell>> stops;
    };

    void measure(int row);
    void stackRows();
    qsizetype lineCount(int row) const;
    qsizetype lineAt(int row, qreal y) const;
    CodeLine line(int row, qsizetype index, qreal left, qreal right) const;
    Cell cellFromColumn(int row, qsizetype column) const;
    Cell stopBefore(int row, qsizetype Cell::*measure, qsizetype value) const;

    Grid m_grid;
    QString m_text;
    std::vector<Row> m_rows;
    std::vector<qreal> m_tops{0};
    qsizetype m_mostColumns = 0;
};
