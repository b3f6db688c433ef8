/*
 * Renders an SVG at the requested size and dyes it in the colour from the id.
 */
#include "ui/controls/IconImages.h"

#include <QPainter>
#include <QSvgRenderer>

using namespace Qt::StringLiterals;

QImage IconImages::requestImage(const QString &id, QSize *size, const QSize &requestedSize)
{
    QSvgRenderer drawing(u":/icons/%1.svg"_s.arg(id.section(u'/', 0, 0)));
    if (!drawing.isValid())
        return {};
    QImage icon(requestedSize, QImage::Format_ARGB32_Premultiplied);
    icon.fill(Qt::transparent);
    *size = icon.size();
    QPainter painter(&icon);
    drawing.render(&painter);
    // Keeps the alpha of the drawing and replaces its colours, so the shape and its smooth edges
    // remain.
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(icon.rect(), QColor(u'#' + id.section(u'/', 1)));
    return icon;
}
