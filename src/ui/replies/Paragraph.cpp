/*
 * Lays out one styled text in the constructor and afterwards only reads that layout, to paint it,
 * to find characters and to compare. As nothing changes later, several pages can share a
 * paragraph. looksLike tells whether an existing one can serve for a new form, and topOfDifference
 * how far down two of them agree. Lines stand at multiples of m_lineStep, on which height, lineAt
 * and topOfDifference rely.
 */
#include "ui/replies/Paragraph.h"

#include "ui/controls/TextDrawing.h"

#include <QFontMetricsF>
#include <QPainter>

static QTextCharFormat formatOf(const StyledText::Style &style, QStringView text, const QColor &linkColor)
{
    QTextCharFormat format;
    if (style.strong)
        format.setFontWeight(QFont::Medium);
    if (style.emphasised)
        format.setFontItalic(true);
    if (style.struck)
        format.setFontStrikeOut(true);
    // The font would draw `a->b` with an arrow and `0x10` as a product. Emoji and Arabic need its help.
    if (style.code && std::ranges::all_of(text, [](QChar unit) { return unit < u'\x80'; }))
        format.setFontStyleStrategy(QFont::PreferNoShaping);
    if (!style.link.isEmpty())
        format.setForeground(linkColor);
    return format;
}

Paragraph::Paragraph(const Form &form) : m_form(form), m_layout(form.content.text, form.font)
{
    QList<QTextLayout::FormatRange> formats;
    for (const StyledText::Span &span : form.content.spans) {
        const QStringView text = QStringView(form.content.text).sliced(span.start, span.length);
        formats.append({int(span.start), int(span.length), formatOf(span.style, text, form.linkColor)});
    }
    formats += TextDrawing::emojiIn(form.content.text);
    // Without AlignAbsolute Qt would swap left and right in a text that runs from right to left,
    // but the form already names the side that is meant.
    QTextOption option(form.alignment | Qt::AlignAbsolute);
    option.setTextDirection(Qt::LayoutDirectionAuto);
    // Depends on the whole text, so a word added at the end can change how the first lines wrap.
    // topOfDifference therefore compares the modes.
    const bool wrapsAnywhere = TextDrawing::hasEndlessWord(form.content.text);
    option.setWrapMode(wrapsAnywhere ? QTextOption::WrapAnywhere : QTextOption::WrapAtWordBoundaryOrAnywhere);
    option.setTabStopDistance(28);
    // Qt lays out 4,096 units at once, and would cut an emoji there. So it takes each word by itself.
    const bool hasEmoji = std::ranges::any_of(form.content.text, [](QChar unit) { return unit.isHighSurrogate(); });
    if (form.content.text.size() > 4'096 && hasEmoji)
        option.setFlags(QTextOption::ShowTabsAndSpaces);
    m_layout.setFormats(formats);
    m_layout.setTextOption(option);
    m_layout.setCacheEnabled(true);

    // The baselines keep their step on whole pixels, also where an emoji comes from a taller font.
    const QFontMetricsF metrics(form.font);
    m_lineStep = qRound(metrics.height()) + form.lineSpacing;
    m_layout.beginLayout();
    for (QTextLine line = m_layout.createLine(); line.isValid(); line = m_layout.createLine()) {
        line.setLineWidth(form.width);
        // Takes off the line's own ascent, so that only the paragraph's font decides where the
        // baseline is. With a step of 26 and an ascent of 15 they lie at 15, 41 and 67.
        line.setPosition({0, line.lineNumber() * m_lineStep + qRound(metrics.ascent()) - line.ascent()});
        m_usedWidth = std::max(m_usedWidth, line.naturalTextWidth());
    }
    m_layout.endLayout();
    // Or it would also draw a mark in place of each blank.
    option.setFlags({});
    m_layout.setTextOption(option);
}

bool Paragraph::looksLike(Form form) const
{
    // At the left, a single line stays where it is in any width that exceeds it, so the width is
    // taken out of the comparison. A line of 80 made for 300 also serves for 200. Wrapped lines or
    // another alignment need the same width.
    if (m_layout.lineCount() == 1 && form.alignment == Qt::AlignLeft && m_usedWidth < form.width)
        form.width = m_form.width;
    return form == m_form;
}

void Paragraph::paint(
    QPainter &painter, const QPointF &origin, const QRectF &area, QTextLayout::FormatRange selection) const
{
    painter.setPen(m_form.color);
    // Accents and emoji reach beyond their line.
    const QRectF reach = area.adjusted(0, -m_lineStep / 2.0, 0, m_lineStep / 2.0);
    m_layout.draw(&painter, origin, selection.length > 0 ? QList{selection} : QList<QTextLayout::FormatRange>(), reach);
}

QTextLine Paragraph::lineAt(double y) const
{
    return m_layout.lineAt(std::clamp(int((y + m_form.lineSpacing / 2.0) / m_lineStep), 0, m_layout.lineCount() - 1));
}

int Paragraph::indexNear(const QPointF &point) const
{
    // Farther above or below than the spacing, x no longer counts, and the answer is the beginning
    // or the end of the text.
    if (point.y() > height() + m_form.lineSpacing)
        return int(m_form.content.text.size());
    return point.y() < -m_form.lineSpacing ? 0 : lineAt(point.y()).xToCursor(point.x());
}

int Paragraph::indexUnder(const QPointF &point) const
{
    const QTextLine line = lineAt(point.y());
    // lineAt finds a line for every height, so the rectangle has to exclude points beside the
    // text. The cursor mode asks for the character below the point, not for the nearest boundary.
    return line.naturalTextRect().contains(point) ? line.xToCursor(point.x(), QTextLine::CursorOnCharacter) : -1;
}

double Paragraph::topOfDifference(const Paragraph &other) const
{
    Form sameContent = other.m_form;
    sameContent.content = m_form.content;
    // Another font, width or wrap mode can move the very first line, so nothing above can be kept.
    if (sameContent != m_form || m_layout.textOption().wrapMode() != other.m_layout.textOption().wrapMode())
        return 0;

    const StyledText &ours = m_form.content, &theirs = other.m_form.content;
    // Where one text continues the other, this is the length of the shorter. A differing span then
    // pulls it back to its start, because a style can change widths from there on.
    qsizetype same = std::ranges::mismatch(ours.text, theirs.text).in1 - ours.text.begin();
    const auto [ourSpan, theirSpan] = std::ranges::mismatch(ours.spans, theirs.spans);
    if (ourSpan != ours.spans.end())
        same = std::min(same, ourSpan->start);
    if (theirSpan != theirs.spans.end())
        same = std::min(same, theirSpan->start);
    // The changed word may have come from the line above.
    return (m_layout.lineForTextPosition(int(same)).lineNumber() - 1) * m_lineStep;
}
