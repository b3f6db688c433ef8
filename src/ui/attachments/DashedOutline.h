/*
 * Strokes a dashed border with rounded corners, and repaints whenever its colour or radius
 * changes.
 */
#pragma once

#include <QPainter>
#include <qqmlintegration.h>
#include <QQuickPaintedItem>

/// A dashed line along the inner edge of a rounded rectangle.
class DashedOutline : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
    Q_PROPERTY(qreal radius MEMBER m_radius NOTIFY changed)

public:
    DashedOutline()
    {
        connect(this, &DashedOutline::changed, this, [this] { update(); });
    }

    void paint(QPainter *painter) override
    {
        constexpr qreal thickness = 1.5, half = thickness / 2;
        QPen pen(m_color, thickness, Qt::CustomDashLine, Qt::FlatCap);
        // Qt counts dashes in pen widths, so the division keeps them 6 long and 4 apart at any
        // thickness.
        pen.setDashPattern({6 / thickness, 4 / thickness});
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(pen);
        // A stroke lies half on either side of its path, so the path moves in by 0.75 to keep it
        // inside the item.
        painter->drawRoundedRect(boundingRect().adjusted(half, half, -half, -half), m_radius - half, m_radius - half);
    }

signals:
    void changed();

private:
    QColor m_color;
    qreal m_radius = 0;
};
