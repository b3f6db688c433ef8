/*
 * Builds a TextPage from prose, a table or a plain text while m_y moves down the page. formOf sets
 * the look, place adds a paragraph with its text and links, and the callers add the breaks and
 * tabs between. Paragraphs and cells of the former page are used again if they match at the same
 * number in the order, so a message that grows at its end keeps the work done for its beginning.
 * Finishing moves the page out, so one Typesetter makes one page.
 */
#include "ui/replies/Typesetter.h"

#include <QFontMetricsF>

/// Of the indent of a list item.
static constexpr int pixelsPerBlank = 9;

Typesetter::Typesetter(const Look &look, double width, const TextPage &former)
    : m_look(look)
    , m_width(width)
    , m_former(former)
{
}

Paragraph::Form Typesetter::formOf(const StyledText &content, QFont::Weight weight) const
{
    QFont font = m_look.font;
    font.setWeight(weight);
    const Qt::AlignmentFlag start = content.text.isRightToLeft() ? Qt::AlignRight : Qt::AlignLeft;
    return {content, font, m_look.color, m_look.linkColor, m_width, 6, start};
}

const Paragraph &Typesetter::place(const Paragraph::Form &form, double x)
{
    // Past the end of the former page this is null. If a paragraph was inserted, the numbers after
    // it shift, and looksLike then sorts out which can still serve.
    std::shared_ptr<const Paragraph> paragraph = m_former.paragraphs.value(m_page.paragraphs.size()).paragraph;
    if (!paragraph || !paragraph->looksLike(form))
        paragraph = std::make_shared<Paragraph>(form);

    // Read before the text grows, because spans count from the paragraph: one at 3 in a paragraph
    // that starts at 40 becomes a link at 43.
    const qsizetype start = m_page.text.size();
    m_page.paragraphs.append({paragraph, {x, m_y}, start});
    m_page.text += form.content.text;
    for (const StyledText::Span &span : form.content.spans) {
        const TextPage::Link link{start + span.start, start + span.start + span.length, span.style.link};
        // A link with a bold word in it comes as several spans. Those that touch and lead to the
        // same target are joined, so that the keyboard stops there once.
        TextPage::Link *last = m_page.links.isEmpty() ? nullptr : &m_page.links.last();
        if (last && last->end == link.start && last->target == link.target)
            last->end = link.end;
        else if (!link.target.isEmpty())
            m_page.links.append(link);
    }
    return *paragraph;
}

void Typesetter::addRow(Paragraph::Form form, double indent, int padding)
{
    form.width -= indent;
    m_y += padding;
    // The indent is on the side where the text begins. With a width of 300 and an indent of 12,
    // text takes 12 to 300, or 0 to 288 if it is aligned right.
    m_y += place(form, form.alignment == Qt::AlignRight ? 0 : indent).height() + padding;
}

void Typesetter::addDivider(double width)
{
    m_page.rules.append({0, m_y, width, 1});
    m_y += 1;
}

// Each row has ended its text with a line break.
TextPage Typesetter::finish(double width)
{
    m_page.text.chop(1);
    m_page.size = {width, m_y};
    return std::move(m_page);
}

void Typesetter::addListItem(const ProseLine &line)
{
    // Each digit gets the room of a zero, so that the texts of "1." and "8." begin one under the other.
    QString widest = line.marker;
    // The last unit stays as it is: "12." is measured as "00.", and a marker of a single unit as
    // itself.
    widest.replace(0, widest.size() - 1, QString(widest.size() - 1, u'0'));
    const double markerEnd =
        6 + line.indent * pixelsPerBlank + std::ceil(QFontMetricsF(m_look.font).horizontalAdvance(widest));

    const Paragraph::Form item = formOf(StyledText::markdown(line.text));
    const bool runsLeft = item.alignment == Qt::AlignRight;
    Paragraph::Form marker = formOf({line.marker});
    marker.width = markerEnd;
    // Aligned towards the item, so that the markers end at the same distance of 8 from their
    // texts.
    marker.alignment = runsLeft ? Qt::AlignLeft : Qt::AlignRight;
    m_y += 3;
    // These blanks are only in the text that is copied, and no paragraph paints them. They must
    // come before the marker, since place takes its start from the length of the text.
    m_page.text += QString(line.indent, u' ');
    // Leaves m_y alone, so the marker and the item get the same top, by which TextPage knows a
    // row.
    place(marker, runsLeft ? m_width - markerEnd : 0);
    m_page.text += u' ';
    addRow(item, markerEnd + 8, 0);
    m_y += 3;
}

void Typesetter::addProseLine(const ProseLine &line)
{
    switch (line.kind) {
    case ProseLine::Kind::gap:
        m_y += 11;
        break;
    case ProseLine::Kind::heading:
        addRow(formOf(StyledText::markdown(line.text), QFont::Medium), 0, 6);
        break;
    case ProseLine::Kind::rule:
        m_y += 10;
        addDivider(m_width);
        m_y += 10;
        break;
    case ProseLine::Kind::listItem:
        addListItem(line);
        break;
    case ProseLine::Kind::quote: {
        Paragraph::Form form = formOf(StyledText::markdown(line.text));
        form.color = m_look.quoteColor;
        const double top = m_y;
        addRow(form, 12, 4);
        const QRectF bar(form.alignment == Qt::AlignRight ? m_width - 3 : 0, top, 3, m_y - top);
        // Quotes that follow each other meet without a gap, so one bar runs along all of them: 100
        // to 130 and then 130 to 160 become 100 to 160. A change of side begins a new bar.
        const bool goesOn = !m_page.rules.isEmpty() && m_page.rules.last().bottomLeft() == bar.topLeft();
        if (goesOn)
            m_page.rules.last().setBottom(bar.bottom());
        else
            m_page.rules.append(bar);
        break;
    }
    case ProseLine::Kind::paragraph:
        addRow(formOf(StyledText::markdown(line.text)), 0, 2);
        break;
    }
}

TextPage Typesetter::prose(const QList<ProseLine> &lines) &&
{
    for (const ProseLine &line : lines) {
        addProseLine(line);
        // Gaps and rules get a break as well, and so are empty lines in the copied text.
        m_page.text += u'\n';
    }
    return finish(m_width);
}

// Returns the width that each column would take without wrapping.
QList<double> Typesetter::readCells(const ReplyTable &table)
{
    // All cells are measured in the weight of the first row. Those of the former page count only
    // if their font was the same.
    m_page.cellFont = formOf({}, QFont::DemiBold).font;
    const QFontMetricsF metrics(m_page.cellFont);
    const QList<TextPage::Cell> known = m_former.cellFont == m_page.cellFont ? m_former.cells : QList<TextPage::Cell>();
    QList<double> natural(table.alignments.size());
    for (const QStringList &row : table.rows) {
        for (qsizetype column = 0; column < row.size(); ++column) {
            // Cells keep their number while rows are added at the end, so only new or changed ones
            // are read. An empty cell equals the default one, whose width of 0 is already right.
            TextPage::Cell cell = known.value(m_page.cells.size());
            if (cell.source != row[column]) {
                const StyledText content = StyledText::markdown(row[column]);
                cell = {row[column], content, metrics.horizontalAdvance(content.text)};
            }
            natural[column] = std::max(natural[column], cell.width);
            m_page.cells.append(cell);
        }
    }
    return natural;
}

TextPage Typesetter::table(const ReplyTable &table) &&
{
    const QList<double> widths = ReplyTable::columnWidths(readCells(table), m_width);
    const double width = ReplyTable::widthOf(widths);

    for (qsizetype row = 0; row < table.rows.size(); ++row) {
        if (row > 0)
            addDivider(width);
        m_y += 9;
        double x = 0, height = 0;
        Paragraph::Form form = formOf({}, row == 0 ? QFont::DemiBold : QFont::Normal);
        form.lineSpacing = 4;
        for (qsizetype column = 0; column < widths.size(); ++column) {
            // Relies on every row having as many cells as there are widths: with 3 columns, row 2
            // and column 1 is cell 7.
            form.content = m_page.cells.at(row * widths.size() + column).content;
            form.width = widths[column];
            form.alignment = table.alignments[column];
            height = std::max(height, place(form, x).height());
            m_page.text += column + 1 < widths.size() ? u'\t' : u'\n';
            x += widths[column] + ReplyTable::columnGap;
        }
        // Moves on by the highest cell, and only after the whole row, so that its cells share one
        // top.
        m_y += height + 9;
    }
    return finish(width);
}

TextPage Typesetter::plain(const QString &text) &&
{
    double width = 0;
    for (const QStringView line : linesOf(text)) {
        const Paragraph::Form form = formOf({line.toString()});
        // Also at the edges, where a descender or an accent would be cut off.
        const int padding = form.lineSpacing / 2;
        // With a spacing of 6 each line gets 3 above and below, so separate lines stand as far
        // apart as wrapped ones.
        m_y += padding;
        const Paragraph &paragraph = place(form, 0);
        m_page.text += u'\n';
        m_y += paragraph.height() + padding;
        // The page is only as wide as its longest line, while prose takes all of the width.
        width = std::max(width, std::ceil(paragraph.usedWidth()));
    }
    // They were laid out at the right of all the room.
    for (TextPage::Placed &placed : m_page.paragraphs) {
        // A line laid out in 300 on a page that is 120 wide moves to x = -180, which puts its
        // right end at 120.
        if (placed.paragraph->form().alignment == Qt::AlignRight)
            placed.position.setX(width - placed.paragraph->form().width);
    }
    return finish(width);
}
