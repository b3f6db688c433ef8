/*
 * Computes a blurred rounded rectangle pixel by pixel, as black with varying alpha. Nothing is
 * kept between calls, so each request works out the whole picture from its id.
 */
#include "ui/controls/ShadowImages.h"

#include <cmath>

QImage ShadowImages::requestImage(const QString &id, QSize *size, const QSize &)
{
    const int corner = id.section(u'/', 0, 0).toInt();
    const double reach = std::max(id.section(u'/', 1, 1).toInt(), 1);
    // Half the side of the shape. The picture is two corners and one middle pixel wide: corner 20
    // and reach 10 give 41 and 10.5.
    const double half = corner + 0.5 - reach;
    const double radius = std::min(id.section(u'/', 2, 2).toDouble(), half);
    // Leaves less than 1 % of the darkness where the picture ends, 2.5 deviations from the shape.
    const double deviation = reach / 2.5;
    // Qt takes a provider's picture to have the screen's resolution.
    const double scale = std::max(id.section(u'/', 3, 3).toDouble(), 1.0);
    const auto fromMiddle = [&](int pixel) { return std::abs((pixel + 0.5) / scale - 0.5 - corner); };

    const int side = int(std::ceil((2 * corner + 1) * scale));
    QImage patch(side, side, QImage::Format_ARGB32_Premultiplied);
    *size = patch.size();
    for (int y = 0; y < patch.height(); ++y) {
        for (int x = 0; x < patch.width(); ++x) {
            const double across = fromMiddle(x) - half + radius, down = fromMiddle(y) - half + radius;
            const double outside = std::hypot(std::max(across, 0.0), std::max(down, 0.0));
            // Negative inside the rounded outline, and 0 on it, where the alpha is half.
            const double distance = outside + std::min(std::max(across, down), 0.0) - radius;
            // What a Gaussian blur makes of an edge.
            const double darkness = std::erfc(distance / (deviation * std::sqrt(2.0))) / 2;
            patch.setPixel(x, y, qRgba(0, 0, 0, qRound(255 * darkness)));
        }
    }
    // The software renderer finds the corners by this.
    patch.setDevicePixelRatio(scale);
    return patch;
}
