#include "inkOf.h"

#include <QPainter>

#include <algorithm>
#include <span>
#include <vector>

// What JPEG or a gradient may change in an area of one colour.
static constexpr int noise = 20;

static int difference(QRgb one, QRgb other)
{
    return std::max({std::abs(qRed(one) - qRed(other)), std::abs(qGreen(one) - qGreen(other)),
        std::abs(qBlue(one) - qBlue(other))});
}

// What is transparent gets a colour from which black, white and grey letters all stand out.
static QImage opaqueCopy(const QImage &picture)
{
    QImage opaque(picture.size(), QImage::Format_RGB32);
    opaque.fill(Qt::magenta);
    QPainter(&opaque).drawImage(opaque.rect(), picture);
    return opaque;
}

static std::span<const QRgb> rowOf(const QImage &picture, int y)
{
    return {reinterpret_cast<const QRgb *>(picture.constScanLine(y)), size_t(picture.width())};
}

static QRgb medianColour(std::span<const QRgb> pixels)
{
    std::vector<QRgb> colours(pixels.begin(), pixels.end());
    const auto middle = colours.begin() + std::ssize(colours) / 2;
    std::ranges::nth_element(colours, middle, {}, [](QRgb colour) { return qGray(colour); });
    return *middle;
}

// A run of one colour that is wider than any letter is ground.
static std::vector<bool> groundIn(std::span<const QRgb> row)
{
    const auto shortestRun = std::max<ptrdiff_t>(48, std::ssize(row) / 25);
    std::vector<bool> isGround(row.size());
    for (auto start = row.begin(); start != row.end();) {
        const auto end = std::find_if(start, row.end(), [&](QRgb pixel) { return difference(pixel, *start) > noise; });
        if (end - start >= shortestRun)
            std::fill_n(isGround.begin() + (start - row.begin()), end - start, true);
        start = end;
    }
    return isGround;
}

// Borders and scroll bars would be read as "|", and leave no blank row between two lines.
static void eraseUprightLines(QImage &ink)
{
    const int shortestLine = std::max(96, ink.width() / 15);
    std::vector<int> lengths(size_t(ink.width()));
    for (int y = 0; y < ink.height(); ++y) {
        uchar *row = ink.scanLine(y);
        for (int x = 0; x < ink.width(); ++x) {
            int &length = lengths[size_t(x)];
            length = row[x] < 255 - noise ? length + 1 : 0;
            if (length > shortestLine)
                row[x] = 255;
            for (int above = 0; length == shortestLine && above < length; ++above)
                ink.scanLine(y - above)[x] = 255;
        }
    }
}

QImage inkOf(const QImage &picture)
{
    const QImage opaque = opaqueCopy(picture);
    const std::span pixels(rowOf(opaque, 0).data(), size_t(opaque.width()) * size_t(opaque.height()));
    std::vector<QRgb> ground(size_t(opaque.width()), medianColour(pixels));
    QImage ink(opaque.size(), QImage::Format_Grayscale8);
    for (int y = 0; y < opaque.height(); ++y) {
        const std::span<const QRgb> row = rowOf(opaque, y);
        const std::span<const QRgb> below = rowOf(opaque, std::min(y + 1, opaque.height() - 1));
        const std::vector<bool> isGround = groundIn(row);
        uchar *greys = ink.scanLine(y);
        for (size_t x = 0; x < row.size(); ++x) {
            // The letters below lie on it, unless it is only a thin line or the soft edge of something.
            if (isGround[x] && difference(row[x], below[x]) <= noise)
                ground[x] = row[x];
            greys[x] = uchar(isGround[x] ? 255 : 255 - difference(row[x], ground[x]));
        }
    }
    eraseUprightLines(ink);
    return ink;
}
