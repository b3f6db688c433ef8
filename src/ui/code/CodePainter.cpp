/*
 * Paints the part of a code view that lies in an area. paintRows() gets the visible lines from the
 * layout and lays down their stripes and labels first, then selection, text and caret, clipped to
 * the right of the gutter. Each line's text is split by ink into parts, whose cells are drawn as
 * plain glyphs, shaped words, emoji or marks. The steps share one painter and its state, and the
 * corners have to be cut last, since that leaves the painter erasing.
 */
#include "ui/code/CodePainter.h"

#include "ui/code/CodeSelection.h"
#include "ui/code/CodeStyle.h"

#include <QCache>
#include <QGlyphRun>
#include <QPainter>
#include <QPainterPath>

#include <algorithm>
#include <cmath>

CodePainter::CodePainter(QPainter &painter, const QRectF &area, const Scene &scene)
    : m_painter(painter)
    , m_area(area)
    , m_scene(scene)
    , m_font(scene.style.font())
    , m_glyphs(QRawFont::fromFont(m_font))
    , m_labelGlyphs(QRawFont::fromFont(CodeStyle::forGrid(scene.style.labelFont)))
    , m_digitAdvance(m_labelGlyphs.advancesForGlyphIndexes(m_labelGlyphs.glyphIndexesForString(QChar(u'0'))).value(0))
{
}

void CodePainter::paint()
{
    // Smooth edges would leave a seam between two rows at a scale such as 1.25.
    m_painter.setRenderHint(QPainter::Antialiasing, false);
    const bool hasCorner = touchesCorner(m_area, m_scene.viewSize, m_scene.style.radius);
    // paintBackground() leaves the stripe of a plain row unfilled, so the ground that
    // clearCorners() rounds off is laid here.
    if (hasCorner)
        m_painter.fillRect(m_area, m_scene.style.background);
    if (m_scene.layout.rowCount() > 0)
        paintRows();
    if (hasCorner)
        clearCorners();
}

void CodePainter::paintRows()
{
    const std::vector<CodeLine> lines = m_scene.layout.linesIn(m_area.translated(-m_scene.corner));
    std::vector<CodeSource::Ink> inks;
    CodeSource::RowLook look;
    for (const CodeLine &line : lines) {
        // A look holds for the whole row. The area can begin in the middle of a wrapped one, so
        // the first line asks too.
        if (line.beginsRow || inks.empty())
            look = m_scene.source.look(line.row);
        inks.push_back(look.ink);
        paintBackground(line, look);
        if (line.beginsRow && m_area.left() < m_scene.style.gutterWidth)
            paintLabel(line, look);
    }

    // Text that is scrolled sideways must not run over the labels. By now the stripes are down, so
    // none can cover a letter that reaches out of its line.
    m_painter.setClipRect(QRectF(QPointF(m_scene.style.gutterWidth, m_area.top()), m_area.bottomRight()));
    for (size_t i = 0; i < lines.size(); ++i) {
        paintSelection(lines[i]);
        paintText(lines[i], inks[i]);
    }
    if (m_scene.showsCaret)
        paintCaret();
    // Left on, the clip would keep clearCorners() away from the corners beside the gutter.
    m_painter.setClipping(false);
}

qreal CodePainter::leftOf(const CodeLine &line, qsizetype column) const
{
    return m_scene.corner.x() + qreal(column - line.firstColumn) * m_scene.layout.grid().columnWidth;
}

qreal CodePainter::baselineOf(const CodeLine &line) const
{
    // Centres the letters from ascent to descent: with 12 and 4 at a scale of 1, the baseline lies
    // 4 below the middle.
    const qreal belowMiddle = (m_glyphs.ascent() - m_glyphs.descent()) / 2 * m_scene.style.fontScale();
    return std::round(m_scene.corner.y() + line.middle + belowMiddle);
}

// Mixed once, because filling is much faster than blending.
static QColor tinted(const QColor &ground, QColor tint)
{
    constexpr float opacity = 0.09F;
    tint.setAlphaF(opacity);
    // There is no colour to mix with here, so the painter has to blend the tint after all. On an
    // opaque ground, a channel of 0.2 under a tint of 1 becomes 0.272.
    if (ground.alpha() == 0)
        return tint;
    return QColor::fromRgbF(std::lerp(ground.redF(), tint.redF(), opacity),
        std::lerp(ground.greenF(), tint.greenF(), opacity), std::lerp(ground.blueF(), tint.blueF(), opacity));
}

void CodePainter::paintBackground(const CodeLine &line, const CodeSource::RowLook &look)
{
    const CodeStyle &style = m_scene.style;
    const QRectF stripe(0, m_scene.corner.y() + line.top, m_scene.viewSize.width(), line.bottom - line.top);
    const bool isMarked = line.row == m_scene.markedRow;
    const QColor ground = isMarked ? style.markColor : style.background;
    if (look.tint)
        m_painter.fillRect(stripe, tinted(ground, style.colorOf(*look.tint)));
    else if (isMarked)
        m_painter.fillRect(stripe, ground);
    if (style.gutterColor.alpha() > 0 && !m_scene.layout.isButton(line.row))
        m_painter.fillRect(QRectF(0, stripe.top(), style.gutterWidth, stripe.height()), style.gutterColor);
    const QRectF bar(0, stripe.top(), style.barWidth, stripe.height());
    if (isMarked)
        m_painter.fillRect(bar, style.accent);
    else if (look.tint && style.barsTintedRows)
        m_painter.fillRect(bar, style.colorOf(*look.tint));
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
    const QList<quint32> glyphs = m_labelGlyphs.glyphIndexesForString(look.label);
    const QList<QPointF> advances = m_labelGlyphs.advancesForGlyphIndexes(glyphs);
    QList<QPointF> positions(glyphs.size());
    QPointF pen(m_scene.style.labelRight, baselineOf(line));
    // Goes backwards, since labels end at labelRight. Glyph i is taken for character i, which
    // needs labels without surrogate pairs.
    for (qsizetype i = glyphs.size() - 1; i >= 0; --i) {
        // Digits stand in columns, also in a font whose "1" is narrow.
        const QPointF room = look.label[i].isDigit() ? m_digitAdvance : advances[i];
        pen -= room;
        // In a room of 8, a "1" that is 4 wide moves in by 2, to the middle.
        positions[i] = pen + (room - advances[i]) / 2;
    }
    m_painter.setPen(m_scene.style.colorOf(look.labelInk, m_scene.style.labelOpacity));
    drawGlyphs(m_painter, m_labelGlyphs, glyphs, positions);
}

void CodePainter::paintSelection(const CodeLine &line)
{
    const CodePlace start = m_scene.selection.start(), end = m_scene.selection.end();
    if (m_scene.selection.isEmpty() || line.row < start.row || line.row > end.row)
        return;
    const auto columnFrom = [&](CodePlace place) {
        // Places compare by row first. So a selection from an earlier row starts at the line's
        // first cell, and one that goes on below ends at `end`. On a wrapped line that it doesn't
        // reach, both edges meet and nothing is filled.
        const auto cell = std::ranges::partition_point(
            line.cells, [&](const Cell &cell) { return CodePlace{line.row, cell.offset} < place; });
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
    // Paints from `next` up to the offset and moves on, so the runs have to come in order. With a
    // run over 4 to 8 in a line of 12, the line's own ink paints 0 to 4 and 8 to 12.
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
    // A cell of several units can't be judged by its first, so it is left to shaping. A character
    // that the font lacks also gives 0.
    if (cell.kind == Cell::narrow && cell.length == 1 && !isShaped)
        m_glyphs.glyphIndexesForChars(&unit, 1, &glyph, &count);
    return glyph;
}

void CodePainter::paintCells(const CodeLine &line, std::span<const Cell> cells, CodeSource::Ink ink)
{
    const QStringView text = m_scene.layout.rowText(line.row);
    const qreal scale = m_scene.style.fontScale(), baseline = baselineOf(line);
    // This pen has to last until the glyphs are drawn after the loop. paintWord() restores it, and
    // emoji and marks don't touch it.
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
            const qreal left = leftOf(line, cell->column);
            // A letter that begins left of the area can still reach into it, hence the margin of
            // one font size.
            if (text[cell->offset] != u' ' && left > m_area.left() - m_scene.style.fontSize && left < m_area.right()) {
                glyphs.append(glyph);
                // The painter is scaled when these are drawn: at a scale of 0.8, a letter meant
                // for 80 is placed at 100.
                positions.append(QPointF(left, baseline) / scale);
            }
        } else if (cell->isEmoji(text)) {
            paintEmoji(line, *cell);
        } else if (cell->kind != Cell::tab) {
            // Neighbours that need shaping are joined, so that letters can connect across cells. A
            // cell of another kind, with a glyph of its own or with an emoji ends the word.
            next = std::find_if(next, cells.end(), [&](const Cell &other) {
                return other.kind != cell->kind || glyphOf(text, other) || other.isEmoji(text);
            });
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
    QFont font = m_font;
    const qreal natural = QFontMetricsF(font).horizontalAdvance(word);
    // Spreads the spare room, so that characters keep to their columns: three that take 42 of 48
    // get 2 more each.
    if (first.kind == Cell::wide && natural < room)
        font.setLetterSpacing(QFont::AbsoluteSpacing, (room - natural) / qreal(cells.size()));

    m_painter.save();
    m_painter.setFont(font);
    m_painter.translate(left, baselineOf(line));
    // A word that is too long is squeezed in width alone: 50 in a room of 40 gives a factor of
    // 0.8.
    m_painter.scale(natural > room ? scale * room / natural : scale, scale);
    m_painter.drawText(QPointF(), word);
    m_painter.restore();
}

// Qt decodes and scales the font's picture whenever it draws an emoji, which takes half a millisecond.
static QImage emojiPicture(const QString &emoji, QFont font, int width)
{
    // Each thread has its own pictures, so they need no lock. A picture costs 1, which makes the
    // limit a number of pictures.
    thread_local QCache<std::pair<QString, int>, QImage> pictures(2'000);
    if (const QImage *known = pictures.object({emoji, width}))
        return *known;
    // Or some faces would be outlines from the font of the letters.
    font.setFamilies({QStringLiteral("Noto Color Emoji"), font.family()});
    // An emoji of that font is a quarter wider than its size.
    font.setPixelSize(width * 4 / 5);
    QImage picture(width, width, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setFont(font);
    painter.drawText(picture.rect(), Qt::AlignCenter, emoji);
    painter.end();
    pictures.insert({emoji, width}, new QImage(picture));
    return picture;
}

void CodePainter::paintEmoji(const CodeLine &line, const Cell &cell)
{
    const QString emoji = m_scene.layout.rowText(line.row).sliced(cell.offset, cell.length).toString();
    const qreal ratio = m_painter.deviceTransform().m11();
    // Sized in device pixels: two columns of 8.4 at a ratio of 1.25 give 21, which the painter
    // counts as 16.8.
    const QImage picture = emojiPicture(emoji, m_font, qRound(cell.width * m_scene.layout.grid().columnWidth * ratio));
    const qreal side = picture.width() / ratio;
    const QPointF corner(leftOf(line, cell.column), m_scene.corner.y() + line.middle - side / 2);
    // Set on a whole device pixel, so that the picture isn't smeared over two: 10.3 at a ratio of
    // 1.25 is 12.875, which becomes 13, or 10.4 for the painter.
    m_painter.drawImage(QRectF(QPointF((corner * ratio).toPoint()) / ratio, QSizeF(side, side)), picture);
}

// Drawn by hand, because few fonts have the pictures of control characters.
void CodePainter::paintMark(const CodeLine &line, const Cell &cell)
{
    const qreal height = std::round(m_scene.style.fontSize * 0.75);
    // Narrower than its column, so that marks side by side stay apart: a column of 8.4 gets a box
    // of 6.
    const QRectF box(std::round(leftOf(line, cell.column)) + 1, baselineOf(line) - height,
        std::floor(m_scene.layout.grid().columnWidth) - 2, height);
    m_painter.fillRect(box, m_scene.style.colorOf(CodeSource::Ink::removed, 0.7));
}

void CodePainter::paintCaret()
{
    const QRectF caret = m_scene.layout.caretAt(m_scene.selection.caret()).translated(m_scene.corner);
    m_painter.fillRect(QRectF(std::round(caret.x()), caret.y() + 1, 1, caret.height() - 2), m_scene.style.accent);
}

bool CodePainter::touchesCorner(const QRectF &area, QSizeF viewSize, int radius)
{
    // Sideways isn't tested. An area between two corners counts too, and clearCorners() then takes
    // nothing from it.
    return radius > 0 && (area.top() < radius || area.bottom() > viewSize.height() - radius);
}

void CodePainter::clearCorners()
{
    const int radius = m_scene.style.radius;
    QPainterPath corners;
    corners.addRect({{}, m_scene.viewSize});
    // By the odd-even rule of QPainterPath, the inner shape is a hole in the outer one, which
    // leaves just the four corners to fill.
    corners.addRoundedRect({{}, m_scene.viewSize}, radius, radius);
    m_painter.setRenderHint(QPainter::Antialiasing);
    // Erases by the alpha of what is drawn, so the black leaves no colour. The mode stays set, and
    // whatever this painter drew afterwards would erase as well.
    m_painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
    m_painter.fillPath(corners, Qt::black);
}
