/*
 * Measures and shortens the title whenever a property or the width changes, so that painting only
 * has to make a brush and draw the stored text.
 */
#include "ui/controls/ShimmeringText.h"

#include <QDateTime>
#include <QFontMetricsF>
#include <QPainter>

ShimmeringText::ShimmeringText()
{
    connect(this, &ShimmeringText::changed, this, [this] {
        const QFontMetricsF metrics(m_font);
        setImplicitSize(std::ceil(metrics.horizontalAdvance(m_title)), std::ceil(metrics.height()));
        setBaselineOffset(metrics.ascent());
        // A new title can leave the width as it was, and then widthChanged does not come.
        elide();
    });
    connect(this, &QQuickItem::widthChanged, this, &ShimmeringText::elide);
}

void ShimmeringText::elide()
{
    const QFontMetricsF metrics(m_font);
    m_shown = metrics.elidedText(m_title, Qt::ElideRight, std::ceil(width()));
    m_shownWidth = metrics.horizontalAdvance(m_shown);
    update();
}

// The position of the light follows from the time alone, so all labels shimmer in step.
static QBrush shimmer(double textWidth, QColor dark, const QColor &light)
{
    const double phase = double(QDateTime::currentMSecsSinceEpoch() % 1800) / 1800;
    // Runs from -0.35 to 1.35. The band reaches 0.35 to each side, so it lies just outside the
    // text at both ends, and its restart does not show.
    const double centre = phase * 1.7 - 0.35;
    QLinearGradient band((centre - 0.35) * textWidth, 0, (centre + 0.35) * textWidth, 0);
    band.setColorAt(0, light);
    band.setColorAt(0.5, dark);
    band.setColorAt(1, light);
    // Only now, because the stop at 0.5 has to get the colour with its own alpha.
    dark.setAlphaF(0.73F);
    band.setColorAt(0.25, dark);
    band.setColorAt(0.75, dark);
    return band;
}

void ShimmeringText::paint(QPainter *painter)
{
    painter->setFont(m_font);
    painter->setPen(QPen(m_shimmering ? shimmer(m_shownWidth, m_dark, m_light) : QBrush(m_light), 0));
    painter->drawText(QPointF(0, baselineOffset()), m_shown);
}
