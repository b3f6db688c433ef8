#include "ui/attachments/Thumbnail.h"

#include <QCache>
#include <QPainter>
#include <QPainterPath>
#include <QQuickWindow>

// Rows are made anew whenever they scroll into sight, and a picture takes a third of a frame to decode.
static QImage decodedThumbnail(const QByteArray &png)
{
    static QCache<QByteArray, QImage> recent(16'000'000);
    if (const QImage *known = recent.object(png))
        return *known;
    const QImage picture = QImage::fromData(png, "PNG");
    recent.insert(png, new QImage(picture), png.size() + picture.sizeInBytes());
    return picture;
}

Thumbnail::Thumbnail()
{
    connect(this, &Thumbnail::pngChanged, this, [this] { update(); });
    connect(this, &Thumbnail::shapeChanged, this, [this] { update(); });
}

void Thumbnail::setPng(const QByteArray &png)
{
    if (png == m_png)
        return;
    m_png = png;
    m_picture = png.isEmpty() ? QImage() : decodedThumbnail(png);
    emit pngChanged();
}

void Thumbnail::paint(QPainter *painter)
{
    if (!isValid())
        return;
    // Cut before it is scaled: a picture of 720 × 1 would be huge when it fills a square.
    QRect part = m_picture.rect();
    QRectF frame = boundingRect();
    if (m_crops) {
        part.setSize(size().toSize().scaled(m_picture.size(), Qt::KeepAspectRatio).expandedTo({1, 1}));
        part.moveCenter(m_picture.rect().center());
    } else {
        frame.setSize(m_picture.size().scaled(size().toSize(), Qt::KeepAspectRatio).expandedTo({1, 1}));
        frame.moveTopLeft((boundingRect().center() - frame.center()).toPoint());
    }
    // The painter itself would skip pixels when it shrinks a picture so much.
    const qreal ratio = window()->effectiveDevicePixelRatio();
    QBrush brush(
        m_picture.copy(part).scaled((frame.size() * ratio).toSize(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    brush.setTransform(QTransform::fromTranslate(frame.x(), frame.y()).scale(1 / ratio, 1 / ratio));
    // The corners are those of the item, and a picture that keeps away from them stays whole.
    QPainterPath outline, picture;
    outline.addRoundedRect(boundingRect(), m_radius, m_radius);
    picture.addRect(frame);
    painter->setRenderHint(QPainter::Antialiasing);
    painter->fillPath(m_crops ? outline : outline & picture, brush);
}
