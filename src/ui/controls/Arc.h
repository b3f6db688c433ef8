#pragma once

#include <QPainter>
#include <qqmlintegration.h>
#include <QQuickPaintedItem>

/// Three quarters of a thin circle. See Spinner.
class Arc : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
    /// In degrees, clockwise. Painted, because a turned picture is blurred.
    Q_PROPERTY(qreal angle MEMBER m_angle NOTIFY changed)

public:
    Arc()
    {
        connect(this, &Arc::changed, this, [this] { update(); });
    }

    void paint(QPainter *painter) override
    {
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(QPen(m_color, 1.5, Qt::SolidLine, Qt::RoundCap));
        painter->drawArc(boundingRect().adjusted(1.25, 1.25, -1.25, -1.25), qRound(-m_angle * 16), 270 * 16);
    }

signals:
    void changed();

private:
    QColor m_color;
    qreal m_angle = 0;
};
