#pragma once

#include "workspace/replies/ShownPiece.h"

#include <QTextLayout>

/// One line of a message, wrapped to a width. Its coordinates begin at its own top left corner.
class Paragraph
{
public:
    struct Form
    {
        StyledText content;
        QFont font;
        QColor color;
        QColor linkColor;
        double width = 0;
        int lineSpacing = 0;
        Qt::AlignmentFlag alignment = Qt::AlignLeft;

        bool operator==(const Form &) const = default;
    };

    explicit Paragraph(const Form &form);

    const Form &form() const { return m_form; }
    /// Whether one of that form would look the same. A line that does not wrap is the same in every width that holds
    /// it.
    bool looksLike(Form form) const;
    double height() const { return m_layout.lineCount() * m_lineStep - m_form.lineSpacing; }
    /// Of its longest line.
    double usedWidth() const { return m_usedWidth; }

    void paint(QPainter &painter, const QPointF &origin, const QRectF &area, QTextLayout::FormatRange selection) const;

    /// The boundary between characters that is nearest.
    int indexNear(const QPointF &point) const;
    /// The index of the character there, or -1.
    int indexUnder(const QPointF &point) const;
    /// Above this height both look the same.
    double topOfDifference(const Paragraph &other) const;

private:
    QTextLine lineAt(double y) const;

    Form m_form;
    QTextLayout m_layout;
    int m_lineStep = 0;
    double m_usedWidth = 0;
};
