#pragma once

#include <QImage>
#include <qqmlintegration.h>
#include <QQuickPaintedItem>

/// The picture of a screenshot, with round corners. Painted, since a mask needs a graphics card.
class Thumbnail : public QQuickPaintedItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QByteArray png READ png WRITE setPng NOTIFY pngChanged)
    /// False when there are no bytes, or they are no picture. Nothing is drawn then.
    Q_PROPERTY(bool isValid READ isValid NOTIFY pngChanged)
    /// Fills the item and is cut at its edges. Otherwise all of it is shown, in the middle.
    Q_PROPERTY(bool crops MEMBER m_crops NOTIFY shapeChanged)
    Q_PROPERTY(qreal radius MEMBER m_radius NOTIFY shapeChanged)

public:
    Thumbnail();

    QByteArray png() const { return m_png; }
    void setPng(const QByteArray &png);
    bool isValid() const { return !m_picture.isNull(); }

    void paint(QPainter *painter) override;

signals:
    void pngChanged();
    void shapeChanged();

private:
    QByteArray m_png;
    QImage m_picture;
    bool m_crops = true;
    qreal m_radius = 0;
};
