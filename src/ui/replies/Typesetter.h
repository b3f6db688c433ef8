#pragma once

#include "ui/replies/TextPage.h"

/// Lays out one page. It takes the paragraphs that have not changed from the former one, so a reply that grows costs
/// only its last line.
class Typesetter
{
public:
    struct Look
    {
        QFont font;
        QColor color;
        QColor quoteColor;
        QColor linkColor;
    };

    /// A table that can't be as narrow as this gets wider.
    Typesetter(const Look &look, double width, const TextPage &former);

    TextPage prose(const QList<ProseLine> &lines) &&;
    TextPage table(const ReplyTable &table) &&;
    /// The page is only as wide as its longest line.
    TextPage plain(const QString &text) &&;

private:
    Paragraph::Form formOf(const StyledText &content, QFont::Weight weight = QFont::Normal) const;
    const Paragraph &place(const Paragraph::Form &form, double x);
    /// The indent is at the side where the text begins.
    void addRow(Paragraph::Form form, double indent, int padding);
    void addProseLine(const ProseLine &line);
    void addListItem(const ProseLine &line);
    QList<double> readCells(const ReplyTable &table);
    void addDivider(double width);
    TextPage finish(double width);

    const Look m_look;
    const double m_width;
    const TextPage &m_former;
    TextPage m_page;
    double m_y = 0;
};
