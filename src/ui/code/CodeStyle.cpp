#include "ui/code/CodeStyle.h"

#include <QFontMetricsF>
#include <QMetaEnum>

QFont CodeStyle::forGrid(QFont font)
{
    // Full hinting puts each letter on a whole pixel, which spaces a grid of fractions unevenly.
    font.setHintingPreference(QFont::PreferVerticalHinting);
    // Only opaque tiles would get its coloured edges.
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    return font;
}

QFont CodeStyle::font() const
{
    QFont font(fontFamily);
    font.setPixelSize(qRound(fontSize));
    return forGrid(font);
}

qreal CodeStyle::columnWidth() const
{
    return QFontMetricsF(font()).horizontalAdvance(u'0') * fontScale();
}

QColor CodeStyle::colorOf(CodeSource::Ink ink, qreal opacity) const
{
    const char *name = QMetaEnum::fromType<CodeSource::Ink>().valueToKey(int(ink));
    auto color = inks.value(QLatin1StringView(name)).value<QColor>();
    color.setAlphaF(float(color.alphaF() * opacity));
    return color;
}
