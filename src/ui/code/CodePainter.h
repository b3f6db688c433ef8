#pragma once

#include "ui/code/CodeLayout.h"

#include <QFont>
#include <QRawFont>

#include <span>

class CodeSelection;
class CodeStyle;
class QPainter;

/// Paints an area of a code view.
class CodePainter
{
public:
    struct Scene
    {
        const CodeSource &source;
        const CodeLayout &layout;
        const CodeStyle &style;
        const CodeSelection &selection;
        QSizeF viewSize;
        /// Where the corner of the text lies in the view.
        QPointF corner;
        int markedRow;
        bool showsCaret;
    };

    /// The painter and the area have the coordinates of the view.
    CodePainter(QPainter &painter, const QRectF &area, const Scene &scene);

    void paint();

    static bool touchesCorner(const QRectF &area, QSizeF viewSize, int radius);

private:
    void paintRows();
    void paintBackground(const CodeLine &line, const CodeSource::RowLook &look);
    void paintLabel(const CodeLine &line, const CodeSource::RowLook &look);
    void paintSelection(const CodeLine &line);
    void paintText(const CodeLine &line, CodeSource::Ink ink);
    void paintCells(const CodeLine &line, std::span<const Cell> cells, CodeSource::Ink ink);
    void paintWord(const CodeLine &line, std::span<const Cell> cells);
    void paintEmoji(const CodeLine &line, const Cell &cell);
    void paintMark(const CodeLine &line, const Cell &cell);
    void paintCaret();
    void clearCorners();

    quint32 glyphOf(QStringView text, const Cell &cell) const;
    qreal leftOf(const CodeLine &line, qsizetype column) const;
    qreal baselineOf(const CodeLine &line) const;

    QPainter &m_painter;
    const QRectF m_area;
    const Scene &m_scene;
    const QFont m_font;
    const QRawFont m_glyphs;
    const QRawFont m_labelGlyphs;
    const QPointF m_digitAdvance;
};
