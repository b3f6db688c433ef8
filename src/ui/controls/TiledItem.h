#pragma once

#include <QImage>
#include <qqmlintegration.h>
#include <QQuickItem>

class QPainter;

/// A painted item of any size. It paints only the tiles that lie in the window and keeps them while they do, so
/// scrolling paints no more than what comes into view.
class TiledItem : public QQuickItem
{
    Q_OBJECT
    QML_ANONYMOUS

public:
    TiledItem();

protected:
    /// Called on the main thread, with a painter in the item's coordinates. What lies outside the area is cut off.
    virtual void paint(QPainter &painter, const QRectF &area) const = 0;
    /// The colour that fills an area before it is painted. An opaque one spares drawing what lies behind the tile.
    virtual QColor groundOf(const QRectF & /*area*/) const { return Qt::transparent; }
    /// What lies between these heights has changed.
    void repaint(double top = 0, double bottom = qInf());
    /// All that is painted has moved down by this distance, or up.
    void shift(double distance);

    /// Whether a press or a move is for selecting. The mouse always does, and then keeps the views around from
    /// scrolling. A finger does once it has rested in its place.
    bool selects(const QMouseEvent &event);

    void itemChange(ItemChange change, const ItemChangeData &value) override;
    QSGNode *updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *) override;

private:
    struct Tile
    {
        QRect area;
        QImage image;
    };

    QRect areaInWindow() const;
    Tile paintTile(const QRect &area) const;
    void moveToPixel();
    void paintMissingTiles();

    QList<Tile> m_tiles;
    /// How far the grid of tiles lies above the top of the item.
    int m_gridOffset = 0;
    /// From the item's corner to the nearest corner of a device pixel.
    QPointF m_toPixel;
    QMetaObject::Connection m_beforeFrame;
};
