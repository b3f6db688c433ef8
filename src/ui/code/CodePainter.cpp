#include "ui/code/CodePainter.h"

#include "ui/code/CodeSelection.h"
#include "ui/code/CodeStyle.h"

#include <QGlyphRun>
#include <QPainter>
#include <QPainterPath>

#include <algorithm>
#include <cmath>

static constexpr qreal tintOpacity = 0.09;

CodePainter::CodePainter(QPainter &painter, const Scene &scene)
    : m_painter(painter)
    , m_scene(scene)
    , m_font(scene.style.font())
    , m_glyphs(QRawFont::fromFont(m_font))
{
}

void CodePainter::paint(const QRectF &area)
{
    if (m_scene.layout.rowCount() == 0)
        return;
    const std::vector<CodeLine> lines = m_scene.layout.linesIn(area.translated(-m_scene.corner));
    std::vector<CodeSource::Ink> inks;
    CodeSource::RowLook look;
    for (const CodeLine &line : lines) {
        if (line.beginsRow || inks.empty())
            look = m_scene.source.look(line.row);
        inks.push_back(look.ink);
        paintBackground(line, look);
        if (line.beginsRow && m_scene.style.gutterWidth > 0)
            paintLabel(line, look);
    }

    m_painter.setClipRect(QRectF(QPointF(m_scene.style.gutterWidth, area.top()), area.bottomRight()));
    for (size_t i = 0; i < lines.size(); ++i) {
        paintSelection(lines[i]);
        paintText(lines[i], inks[i]);
    }
    if (m_scene.showsCaret)
        paintCaret();
    m_painter.setClipping(false);
    clearCorners(area);
}

qreal CodePainter::leftOf(const CodeLine &line, qsizetype column) const
{
    return m_scene.corner.x() + qreal(column - line.firstColumn) * m_scene.layout.grid().columnWidth;
}

qreal CodePainter::baselineOf(const CodeLine &line) const
{
    const qreal belowMiddle = (m_glyphs.ascent() - m_glyphs.descent()) / 2 * m_scene.style.fontScale();
    return std::round(m_scene.corner.y() + line.middle + belowMiddle);
}

void CodePainter::paintBackground(const CodeLine &line, const CodeSource::RowLook &look)
{
    const CodeStyle &style = m_scene.style;
    const QRectF stripe(0, m_scene.corner.y() + line.top, m_scene.viewSize.width(), line.bottom - line.top);
    const bool isMarked = line.row == m_scene.markedRow;
    if (isMarked)
        m_painter.fillRect(stripe, style.markColor);
    if (look.tint)
        m_painter.fillRect(stripe, style.colorOf(*look.tint, tintOpacity));
    if (isMarked)
        m_painter.fillRect(QRectF(0, stripe.top(), style.barWidth, stripe.height()), style.accent);
}

// Unlike drawText(), this shapes nothing, which is most of the work and would let a ligature stand for two characters.
static void drawGlyphs(QPainter &painter, const QRawFont &font, const QList<quint32> &glyphs, const QList<QPointF> &at)
{
    QGlyphRun run;
    run.setRawFont(font);
    run.setGlyphIndexes(glyphs);
    run.setPositions(at);
    painter.drawGlyphRun({}, run);
}

void CodePainter::paintLabel(const CodeLine &line, const CodeSource::RowLook &look)
{
    const QRawFont font = QRawFont::fromFont(m_scene.style.labelFont);
    const QList<quint32> glyphs = font.glyphIndexesForString(look.label);
    const QList<QPointF> advances = font.advancesForGlyphIndexes(glyphs);
    QList<QPointF> positions(glyphs.size());
    QPointF pen(m_scene.style.labelRight, baselineOf(line));
    for (qsizetype i = glyphs.size() - 1; i >= 0; --i)
        positions[i] = pen -= advances[i];
    m_painter.setPen(m_scene.style.colorOf(look.labelInk));
    drawGlyphs(m_painter, font, glyphs, positions);
}

void CodePainter::paintSelection(const CodeLine &line)
{
    const CodePlace start = m_scene.selection.start(), end = m_scene.selection.end();
    if (m_scene.selection.isEmpty() || line.row < start.row || line.row > end.row)
        return;
    const auto columnFrom = [&](CodePlace place) {
        const auto cell = std::ranges::partition_point(line.cells, [&](const Cell &cell) {
            return CodePlace{line.row, cell.offset} < place;
        });
        return cell == line.cells.end() ? line.end.column : cell->column;
    };
    // A selected line break takes a column, so that an empty row shows as selected too.
    const bool holdsBreak = line.endsRow && line.row < end.row;
    const qreal left = std::round(leftOf(line, columnFrom(start)));
    const qreal right = std::round(leftOf(line, columnFrom(end) + (holdsBreak ? 1 : 0)));
    m_painter.fillRect(QRectF(left, m_scene.corner.y() + line.top, right - left, line.bottom - line.top),
        m_scene.style.selectionColor);
}

void CodePainter::paintText(const CodeLine &line, CodeSource::Ink ink)
{
    if (line.cells.empty())
        return;
    auto next = line.cells.begin();
    const auto paintUpTo = [&](qsizetype offset, CodeSource::Ink inkOfPart) {
        const auto end = std::ranges::lower_bound(next, line.cells.end(), offset, {}, &Cell::offset);
        if (end != next)
            paintCells(line, {next, end}, inkOfPart);
        next = end;
    };
    for (const CodeSource::Run &run : m_scene.source.runs(line.row, {next->offset, line.end.offset})) {
        paintUpTo(run.span.start, ink);
        paintUpTo(run.span.end, run.ink);
    }
    paintUpTo(line.end.offset, ink);
}

// 0 for what needs shaping or another font.
quint32 CodePainter::glyphOf(QStringView text, const Cell &cell) const
{
    const QChar unit = text[cell.offset];
    // From Hebrew to Khmer, the scripts join their letters or run from right to left.
    const bool isShaped = unit >= u'\u0590' && unit < u'\u1e00';
    quint32 glyph = 0;
    int count = 1;
    if (cell.kind == Cell::narrow && cell.length == 1 && !isShaped)
        m_glyphs.glyphIndexesForChars(&unit, 1, &glyph, &count);
    return glyph;
}

void CodePainter::paintCells(const CodeLine &line, std::span<const Cell> cells, CodeSource::Ink ink)
{
    const QStringView text = m_scene.layout.rowText(line.row);
    const qreal scale = m_scene.style.fontScale(), baseline = baselineOf(line);
    m_painter.setPen(m_scene.style.colorOf(ink, m_scene.style.textOpacity));
    QList<quint32> glyphs;
    QList<QPointF> positions;
    glyphs.reserve(std::ssize(cells));
    positions.reserve(std::ssize(cells));
    for (auto cell = cells.begin(); cell != cells.end();) {
        auto next = cell + 1;
        if (cell->kind == Cell::mark) {
            paintMark(line, *cell);
        } else if (const quint32 glyph = glyphOf(text, *cell)) {
            glyphs.append(glyph);
            positions.append(QPointF(leftOf(line, cell->column), baseline) / scale);
        } else if (cell->kind != Cell::tab) {
            next = std::find_if(
                next, cells.end(), [&](const Cell &other) { return other.kind != cell->kind || glyphOf(text, other); });
            paintWord(line, {cell, next});
        }
        cell = next;
    }
    const QTransform unscaled = m_painter.transform();
    m_painter.scale(scale, scale);
    drawGlyphs(m_painter, m_glyphs, glyphs, positions);
    m_painter.setTransform(unscaled);
}

// Shaped as a whole and fitted into its columns. So a word that runs from right to left moves nothing around it.
void CodePainter::paintWord(const CodeLine &line, std::span<const Cell> cells)
{
    const Cell &first = cells.front(), &last = cells.back();
    const QString word =
        m_scene.layout.rowText(line.row).sliced(first.offset, last.offset + last.length - first.offset).toString();
    const qreal scale = m_scene.style.fontScale(), left = leftOf(line, first.column);
    const qreal room = (leftOf(line, last.column + last.width) - left) / scale;
    const qreal natural = QFontMetricsF(m_font).horizontalAdvance(word);
    QFont font = m_font;
    if (first.kind == Cell::wide && natural < room)
        font.setLetterSpacing(QFont::AbsoluteSpacing, (room - natural) / qreal(cells.size()));

    m_painter.save();
    m_painter.setFont(font);
    m_painter.translate(left, baselineOf(line));
    m_painter.scale(natural > room ? scale * room / natural : scale, scale);
    m_painter.drawText(QPointF(), word);
    m_painter.restore();
}

// Drawn by hand, because few fonts have the pictures of control characters.
void CodePainter::paintMark(const CodeLine &line, const Cell &cell)
{
    const qreal height = std::round(m_scene.style.fontSize * 0.75);
    const QRectF box(std::round(leftOf(line, cell.column)) + 1, baselineOf(line) - height,
        std::floor(m_scene.layout.grid().columnWidth) - 2, height);
    m_painter.fillRect(box, m_scene.style.colorOf(CodeSource::Ink::removed, 0.7));
}

void CodePainter::paintCaret()
{
    const QRectF caret = m_scene.layout.caretAt(m_scene.selection.caret()).translated(m_scene.corner);
    m_painter.fillRect(QRectF(std::round(caret.x()), caret.y() + 1, 1, caret.height() - 2), m_scene.style.accent);
}

void CodePainter::clearCorners(const QRectF &area)
{
    const QRectF view({}, m_scene.viewSize);
    if (m_scene.style.radius == 0 || view.adjusted(0, m_scene.style.radius, 0, -m_scene.style.radius).contains(area))
        return;
    QPainterPath corners;
    corners.addRect(view);
    corners.addRoundedRect(view, m_scene.style.radius, m_scene.style.radius);
    m_painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
    m_painter.fillPath(corners, Qt::black);
}
