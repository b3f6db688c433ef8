/*
 * Paints one line and wipes out its end when it is wider than the item. Each change of a property
 * measures the text anew, and `paint()` compares that implicit width with the real one.
 */
#include "ui/controls/FadingText.h"

#include <QPainter>

static constexpr double fadeWidth = 24;
static constexpr int oneLine = Qt::TextSingleLine | Qt::TextDontClip | Qt::AlignLeft | Qt::AlignVCenter;

FadingText::FadingText()
{
    connect(this, &FadingText::changed, this, [this] {
        const QSizeF size = QFontMetricsF(m_font).size(Qt::TextSingleLine, m_text);
        setImplicitSize(std::ceil(size.width()), std::ceil(size.height()));
        update();
    });
}

void FadingText::paint(QPainter *painter)
{
    painter->setFont(m_font);
    painter->setPen(m_color);
    painter->drawText(boundingRect(), oneLine, m_text);
    if (implicitWidth() <= width())
        return;
    QLinearGradient fade(width() - fadeWidth, 0, width(), 0);
    fade.setColorAt(0, Qt::transparent);
    fade.setColorAt(1, Qt::black);
    // Takes away paint by the alpha of the gradient, black removing all of it, so any background
    // shows through.
    painter->setCompositionMode(QPainter::CompositionMode_DestinationOut);
    painter->fillRect(QRectF(width() - fadeWidth, 0, fadeWidth + 1, height()), fade);
}
