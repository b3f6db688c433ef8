#pragma once

#include <QColor>
#include <qqmlintegration.h>
#include <QQuickItem>

/// The border of a PaintedBox.
class BoxBorder : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(qreal width MEMBER m_width NOTIFY changed)
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)

public:
    using QObject::QObject;

    qreal width() const { return m_width; }
    QColor color() const { return m_color; }

signals:
    void changed();

private:
    qreal m_width = 1;
    QColor m_color = Qt::black;
};

/// A Rectangle for Qt's software renderer, in which nothing else can draw it.
///
/// There Qt's own consists of pieces that meet only at whole device pixel ratios: at 1.5 its corners and borders have
/// gaps. This one fits its pieces in pixels of the device.
class PaintedBox : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QColor color MEMBER m_color NOTIFY changed)
    Q_PROPERTY(qreal radius MEMBER m_radius NOTIFY changed)
    /// There is one as soon as its width or its colour is set.
    Q_PROPERTY(BoxBorder *border READ border CONSTANT)

public:
    PaintedBox();

    BoxBorder *border();

signals:
    void changed();

protected:
    QSGNode *updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *) override;

private:
    QColor m_color = Qt::white;
    qreal m_radius = 0;
    BoxBorder *m_border = nullptr;
};
