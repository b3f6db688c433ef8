#pragma once

#include <QQuickImageProvider>

/// Draws the nine-patches of `Shadow`, since shader effects draw nothing without a graphics card.
///
/// An id is "CORNER/REACH/RADIUS/SCALE": in logical pixels the size of a corner patch, the distance from the picture's
/// edge to the shape and the radius of the shape's corners, and then the screen's device pixel ratio.
class ShadowImages : public QQuickImageProvider
{
public:
    ShadowImages() : QQuickImageProvider(Image) {}

    QImage requestImage(const QString &id, QSize *size, const QSize &requestedSize) override;
};
