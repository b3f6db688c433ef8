#pragma once

#include "ui/replies/Paragraph.h"

#include <memory>

/// Paragraphs and lines in their places. An index counts in `text`, across all paragraphs.
struct TextPage
{
    struct Placed
    {
        std::shared_ptr<const Paragraph> paragraph;
        QPointF position;
        qsizetype start = 0;

        bool operator==(const Placed &) const = default;
    };

    struct Link
    {
        qsizetype start = 0;
        qsizetype end = 0;
        QUrl target;
    };

    /// Kept for the next page, because reading and measuring all cells of a long table takes more than a frame.
    struct Cell
    {
        QString source;
        StyledText content;
        /// On one line.
        double width = 0;
    };

    /// As it is copied: with line breaks between the rows and tabs between the cells.
    QString text;
    /// In reading order. Those of one row have the same top.
    QList<Placed> paragraphs;
    QList<Link> links;
    /// Dividers and the bars of quotes.
    QList<QRectF> rules;
    /// Of a table, in reading order, and the font in which they were measured.
    QList<Cell> cells;
    QFont cellFont;
    QSizeF size{0, 0};

    qsizetype indexNear(const QPointF &point) const;
    /// Empty when there is none.
    QUrl linkUnder(const QPointF &point) const;
    /// Above this height both look the same.
    double topOfDifference(const TextPage &other) const;

private:
    const Placed &paragraphNear(const QPointF &point) const;
};
