#pragma once

#include <QPainter>
#include <qqmlintegration.h>
#include <QQuickPaintedItem>
#include <QtMath>

/// A stretch of a circle's outline, with round ends.
class Arc : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
    Q_PROPERTY(qreal thickness MEMBER m_thickness NOTIFY changed)
    /// Where it begins: in degrees, clockwise from the top. Painted, because a turned picture is blurred.
    Q_PROPERTY(qreal angle MEMBER m_angle NOTIFY changed)
    /// How far it goes on from there, from 0 to 1.
    Q_PROPERTY(qreal share MEMBER m_share NOTIFY changed)

public:
    Arc()
    {
        connect(this, &Arc::changed, this, [this] { update(); });
    }

    void paint(QPainter *painter) override
    {
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(QPen(m_color, m_thickness, Qt::SolidLine, Qt::RoundCap));
        const qreal inset = std::ceil(m_thickness / 2);
        const QRectF circle = boundingRect().adjusted(inset, inset, -inset, -inset);
        painter->drawArc(circle, qRound((90 - m_angle) * 16), -qCeil(m_share * 360 * 16));
    }

signals:
    void changed();

private:
    QColor m_color;
    qreal m_thickness = 1.5;
    qreal m_angle = 0;
    qreal m_share = 1;
};
