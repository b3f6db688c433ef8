#include "ui/controls/TiledItem.h"

#include <QGuiApplication>
#include <QPainter>
#include <QQuickWindow>
#include <QSGImageNode>
#include <QStyleHints>

#include <cmath>

// Whole device pixels at each scale that desktops offer.
static constexpr QSize tileSize(960, 120);

TiledItem::TiledItem()
{
    setFlag(ItemHasContents);
}

void TiledItem::repaint(double top, double bottom)
{
    m_tiles.removeIf([&](const Tile &tile) { return tile.area.bottom() + 1 > top && tile.area.top() < bottom; });
    update();
}

void TiledItem::shift(double distance)
{
    // A tile between two pixels of the device would blur.
    const double inDevicePixels = window() ? distance * window()->effectiveDevicePixelRatio() : 0;
    if (std::abs(distance) >= height() || distance != std::round(distance) ||
        inDevicePixels != std::round(inDevicePixels))
        return repaint();
    for (Tile &tile : m_tiles)
        tile.area.translate(0, int(distance));
    m_gridOffset = (m_gridOffset - int(distance) % tileSize.height() + tileSize.height()) % tileSize.height();
    update();
}

bool TiledItem::selects(const QMouseEvent &event)
{
    const bool isFinger = event.pointingDevice()->type() == QInputDevice::DeviceType::TouchScreen;
    // While a finger lies here, Qt also tells where the mouse rests.
    if (!isFinger && event.buttons() == Qt::NoButton)
        return false;
    const int rest = QGuiApplication::styleHints()->mousePressAndHoldInterval();
    setKeepMouseGrab(!isFinger || event.points().first().timeHeld() * 1000 >= rest);
    return keepMouseGrab();
}

// No signal tells an item that an ancestor has moved it, so it looks before each frame.
void TiledItem::itemChange(ItemChange change, const ItemChangeData &value)
{
    if (change == ItemSceneChange) {
        disconnect(m_beforeFrame);
        if (value.window)
            m_beforeFrame = connect(value.window, &QQuickWindow::afterAnimating, this, &TiledItem::paintMissingTiles);
    }
    if (change == ItemDevicePixelRatioHasChanged)
        repaint();
    QQuickItem::itemChange(change, value);
}

QRect TiledItem::areaInWindow() const
{
    const QRectF shown = mapRectFromScene(QRectF(QPointF(), window()->size())) & boundingRect();
    return isVisible() ? shown.toAlignedRect() : QRect();
}

TiledItem::Tile TiledItem::paintTile(const QRect &area) const
{
    const double scale = window()->effectiveDevicePixelRatio();
    const QColor ground = groundOf(area);
    const QImage::Format format = ground.alpha() == 255 ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied;
    QImage image(qCeil(area.width() * scale), qCeil(area.height() * scale), format);
    image.setDevicePixelRatio(scale);
    image.fill(ground);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(-area.topLeft());
    paint(painter, area);
    painter.end();
    return {area, image};
}

// With a scale of 1.5, every other place lies between two pixels. There the software renderer would leave out the line
// where two tiles meet, and show in it what has stood there before.
void TiledItem::moveToPixel()
{
    const double scale = window()->effectiveDevicePixelRatio();
    const QPointF corner = mapToScene({}) * scale;
    const QPointF toPixel = (QPointF(std::round(corner.x()), std::round(corner.y())) - corner) / scale;
    if (std::exchange(m_toPixel, toPixel) != toPixel)
        update();
}

void TiledItem::paintMissingTiles()
{
    moveToPixel();
    const QRect shown = areaInWindow();
    const QRect bounds = boundingRect().toAlignedRect();
    QList<Tile> tiles;
    bool hasPainted = false;
    const int top = shown.top() - (shown.top() + m_gridOffset) % tileSize.height();
    for (int y = top; y <= shown.bottom(); y += tileSize.height()) {
        for (int x = shown.left() - shown.left() % tileSize.width(); x <= shown.right(); x += tileSize.width()) {
            const QRect area = QRect({x, y}, tileSize) & bounds;
            const auto kept = std::ranges::find(std::as_const(m_tiles), area, &Tile::area);
            hasPainted |= kept == m_tiles.cend();
            tiles.append(kept == m_tiles.cend() ? paintTile(area) : *kept);
        }
    }
    if (hasPainted || tiles.size() != m_tiles.size())
        update();
    m_tiles = tiles;
}

namespace {
// Not a plain QSGNode: below one, the software renderer draws a node that is added later at the corner of the window.
struct TileNodes : QSGTransformNode
{
    /// By the cache key of their images.
    QHash<qint64, QSGImageNode *> nodes;
};
}

QSGNode *TiledItem::updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *)
{
    auto *root = oldNode ? static_cast<TileNodes *>(oldNode) : new TileNodes;
    QMatrix4x4 matrix;
    matrix.translate(float(m_toPixel.x()), float(m_toPixel.y()));
    if (root->matrix() != matrix)
        root->setMatrix(matrix);
    QHash<qint64, QSGImageNode *> former = std::exchange(root->nodes, {});
    for (const Tile &tile : std::as_const(m_tiles)) {
        QSGImageNode *node = former.take(tile.image.cacheKey());
        if (!node) {
            node = window()->createImageNode();
            node->setTexture(window()->createTextureFromImage(tile.image));
            node->setOwnsTexture(true);
            node->setSourceRect(tile.image.rect());
            root->appendChildNode(node);
        }
        // Setting it has the tile drawn again.
        if (const QRectF place(tile.area.topLeft(), tile.image.deviceIndependentSize()); node->rect() != place)
            node->setRect(place);
        root->nodes.insert(tile.image.cacheKey(), node);
    }
    qDeleteAll(former);
    return root;
}
