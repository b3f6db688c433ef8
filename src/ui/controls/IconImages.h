#pragma once

#include <QQuickImageProvider>

/// Draws the icons of resources/icons for `Icon`, each once for a size and a colour.
///
/// An id is the icon's name, a slash and the colour as QML writes it, without "#": "search01/1c1c1c".
class IconImages : public QQuickImageProvider
{
public:
    IconImages() : QQuickImageProvider(Image) {}

    QImage requestImage(const QString &id, QSize *size, const QSize &requestedSize) override;
};
