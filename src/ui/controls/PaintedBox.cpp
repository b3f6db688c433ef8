/*
 * Draws a box with optional border and round corners directly with the painter of the software
 * renderer. `updatePaintNode()` gathers the properties into a `BoxShape` and passes it to a
 * `BoxNode`, which keeps it for later calls of `render()`. That one converts the box to whole
 * device pixels, and `paint()` puts it together from four corners of a cached image and plain
 * rectangles between them.
 */
#include "ui/controls/PaintedBox.h"

#include <QPainter>
#include <QQuickWindow>
#include <QSGRendererInterface>
#include <QSGRenderNode>

#include <algorithm>
#include <cmath>

namespace {
struct BoxShape
{
    QRectF area;
    QColor color;
    double radius = 0;
    /// 0 without a border.
    double borderWidth = 0;
    QColor borderColor;

    bool operator==(const BoxShape &) const = default;
};

class BoxNode : public QSGRenderNode
{
public:
    explicit BoxNode(QQuickWindow *window) : m_window(window) {}

    void show(const BoxShape &shape);

    /// What lies behind an opaque box is not painted.
    RenderingFlags flags() const override
    {
        return m_isOpaque ? BoundedRectRendering | OpaqueRendering : RenderingFlags(BoundedRectRendering);
    }
    QRectF rect() const override { return m_shape.area; }
    void render(const RenderState *state) override;

private:
    void paint(QPainter &painter, const QRect &area, double scale);

    QQuickWindow *m_window;
    BoxShape m_shape;
    bool m_isOpaque = false;
    /// The four corners, without what lies between them.
    QImage m_corners;
};
}

// In pixels. Down, because what is painted must not reach beyond the rounded area. While a menu grows open its lines
// keep their thickness.
static int thickness(double exact)
{
    // The 0.1 makes up for values just short of a whole number: 1.95 gives 2, but 1.5 gives 1.
    // Even 0.4 still gives a visible line.
    return std::max(int(exact + 0.1), 1);
}

// A line is as thick as a border, wherever it lies.
static int lengthBetween(double from, double to)
{
    // Rounding both edges would make a line of 1.5 two pixels thick from 10.4 to 11.9, but one
    // from 10.6 to 12.1. Longer boxes do round both, so that neighbours with a common edge meet.
    return to - from < 4 ? thickness(to - from) : qRound(to) - qRound(from);
}

static QImage cornersOf(const BoxShape &shape, const QSize &size, double radius, int border)
{
    QImage corners(size, QImage::Format_ARGB32_Premultiplied);
    corners.fill(Qt::transparent);
    QPainter painter(&corners);
    painter.setRenderHint(QPainter::Antialiasing);
    // The inner area replaces the border colour beneath it. Otherwise the border would shine
    // through a translucent fill.
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.setPen(Qt::NoPen);
    const QRectF whole = corners.rect();
    if (border > 0) {
        painter.setBrush(shape.borderColor);
        painter.drawRoundedRect(whole, radius, radius);
    }
    const double innerRadius = std::max(radius - border, 0.0);
    painter.setBrush(shape.color);
    painter.drawRoundedRect(whole.adjusted(border, border, -border, -border), innerRadius, innerRadius);
    return corners;
}

void BoxNode::show(const BoxShape &shape)
{
    if (shape == m_shape)
        return;
    m_shape = shape;
    // A line may be painted thinner than it is.
    const bool isLine = std::min(shape.area.width(), shape.area.height()) < 8;
    // Qt may leave out what lies behind an opaque node, so each pixel of the area must be covered.
    // Round corners or a translucent border rule that out.
    m_isOpaque = shape.color.alpha() == 255 && shape.radius <= 0 && !isLine &&
                 (shape.borderWidth <= 0 || shape.borderColor.alpha() == 255);
    // `paint()` compares just the size of the image, so a change of colour needs this to have the
    // corners drawn again.
    m_corners = {};
    markDirty(DirtyGeometry | DirtyMaterial);
}

void BoxNode::render(const RenderState *state)
{
    // Qt also asks for what has scrolled out of sight.
    if (state->clipRegion()->isEmpty())
        return;
    void *resource = m_window->rendererInterface()->getResource(m_window, QSGRendererInterface::PainterResource);
    QPainter &painter = *static_cast<QPainter *>(resource);
    painter.setClipRegion(*state->clipRegion());
    painter.setOpacity(inheritedOpacity());
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setTransform({});
    // With the painter's own transform cleared, this holds what the device adds, such as its pixel
    // ratio. Setting the inverse cancels it, and from here on one unit is one device pixel.
    const QTransform toPixels = painter.deviceTransform();
    painter.setTransform(toPixels.inverted());

    const QTransform place = matrix()->toTransform() * toPixels;
    const QRectF exact = place.mapRect(m_shape.area);
    const QRect area(qRound(exact.left()), qRound(exact.top()), lengthBetween(exact.left(), exact.right()),
        lengthBetween(exact.top(), exact.bottom()));
    // The length of a horizontal unit after the transform is the scale for radius and border, for
    // example 1.5.
    paint(painter, area, std::hypot(place.m11(), place.m12()));
}

void BoxNode::paint(QPainter &painter, const QRect &area, double scale)
{
    const double half = std::min(area.width(), area.height()) / 2.0;
    const double radius = std::min(m_shape.radius * scale, half);
    const int border = m_shape.borderWidth > 0 ? std::min(thickness(m_shape.borderWidth * scale), int(half)) : 0;
    // A radius of 9 pixels needs an image of 18 by 18, cut into quarters. Without radius and
    // border it is 0 by 0, as an empty image is, and the fill of the middle covers the box.
    const int corner = std::max(int(std::ceil(radius)), border);
    const QSize size = area.size().boundedTo({2 * corner, 2 * corner});
    if (size != m_corners.size())
        m_corners = cornersOf(m_shape, size, radius, border);

    // The left part takes the odd pixel. A round box 17 wide has a corner of 9 and an image of 17,
    // so its parts are 9 and 8 with nothing across.
    const int left = (size.width() + 1) / 2, right = size.width() - left, across = area.width() - size.width();
    const int top = (size.height() + 1) / 2, bottom = size.height() - top, down = area.height() - size.height();
    painter.translate(area.topLeft());
    painter.drawImage(QPoint(0, 0), m_corners, QRect(0, 0, left, top));
    painter.drawImage(QPoint(left + across, 0), m_corners, QRect(left, 0, right, top));
    painter.drawImage(QPoint(0, top + down), m_corners, QRect(0, top, left, bottom));
    painter.drawImage(QPoint(left + across, top + down), m_corners, QRect(left, top, right, bottom));

    // The strips touch without overlapping, because a translucent colour painted twice would be
    // denser there.
    painter.fillRect(left, 0, across, border, m_shape.borderColor);
    painter.fillRect(left, area.height() - border, across, border, m_shape.borderColor);
    painter.fillRect(0, top, border, down, m_shape.borderColor);
    painter.fillRect(area.width() - border, top, border, down, m_shape.borderColor);
    painter.fillRect(left, border, across, top - border, m_shape.color);
    painter.fillRect(border, top, area.width() - 2 * border, down, m_shape.color);
    painter.fillRect(left, top + down, across, bottom - border, m_shape.color);
}

PaintedBox::PaintedBox()
{
    setFlag(ItemHasContents);
    connect(this, &PaintedBox::changed, this, &QQuickItem::update);
}

BoxBorder *PaintedBox::border()
{
    // Until something asks for it, the pointer stays null and no border is drawn, although a new
    // one starts black and 1 wide.
    if (!m_border) {
        m_border = new BoxBorder(this);
        connect(m_border, &BoxBorder::changed, this, &QQuickItem::update);
    }
    return m_border;
}

QSGNode *PaintedBox::updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *)
{
    BoxShape shape{boundingRect(), m_color, m_radius, 0, {}};
    // An invisible border counts as none, so the fill reaches the edge.
    if (m_border && m_border->width() > 0 && m_border->color().alpha() > 0) {
        shape.borderWidth = m_border->width();
        shape.borderColor = m_border->color();
    }
    if (shape.area.isEmpty() || (m_color.alpha() == 0 && shape.borderWidth == 0)) {
        // The old node is ours to delete when null is returned in its place.
        delete oldNode;
        return nullptr;
    }
    auto *node = oldNode ? static_cast<BoxNode *>(oldNode) : new BoxNode(window());
    node->show(shape);
    return node;
}
