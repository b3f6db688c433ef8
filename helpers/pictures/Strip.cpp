#include "Strip.h"

#include <algorithm>
#include <memory>
#include <tesseract/baseapi.h>
#include <utility>

using namespace Qt::StringLiterals;
using tesseract::RIL_TEXTLINE;
using tesseract::RIL_WORD;

// In pixels.
static constexpr int highestLine = 70;
static constexpr int usualHeight = 300;
static constexpr int highestBlock = 800;
// A narrower gap may part a line from its dots or underscores.
static constexpr int lineGap = 6;
static constexpr int columnGap = 48;

static qsizetype inkCount(const QImage &ink, QRect area)
{
    area &= ink.rect();
    qsizetype count = 0;
    for (int y = area.top(); y <= area.bottom(); ++y) {
        const uchar *start = ink.constScanLine(y) + area.left();
        count += std::count_if(start, start + area.width(), [](uchar grey) { return grey < 200; });
    }
    return count;
}

static bool hasInk(const QImage &ink, QRect area)
{
    return inkCount(ink, area) > 0;
}

// What has ink in the area, parted at each blank gap of at least this size: from the top down, or from the left.
static std::vector<QRect> partsOf(const QImage &ink, QRect area, Qt::Orientation direction, int gap)
{
    const QPoint step = direction == Qt::Vertical ? QPoint(0, 1) : QPoint(1, 0);
    QRect slice(area.topLeft(), direction == Qt::Vertical ? area.topRight() : area.bottomLeft());
    std::vector<QRect> parts;
    for (int blankCount = gap; area.intersects(slice); slice.translate(step)) {
        if (!hasInk(ink, slice))
            ++blankCount;
        else if (std::exchange(blankCount, 0) >= gap)
            parts.push_back(slice);
        else
            parts.back() |= slice;
    }
    return parts;
}

// Tesseract misses letters that touch the edge.
static QImage withMargin(const QImage &ink, QRect area)
{
    constexpr int margin = 12;
    QImage copy(area.size().grownBy({margin, margin, margin, margin}), QImage::Format_Grayscale8);
    copy.fill(Qt::white);
    for (int y = 0; y < area.height(); ++y)
        std::copy_n(ink.constScanLine(area.top() + y) + area.left(), area.width(), copy.scanLine(margin + y) + margin);
    return copy;
}

// The lines of small print stand so close that they are one band, which is cut at its emptiest rows. A photo has none.
static void addBand(std::vector<QRect> &blocks, const QImage &ink, QRect band)
{
    while (band.height() > usualHeight + highestLine) {
        std::vector<qsizetype> counts;
        const int first = band.top() + usualHeight - highestLine;
        for (int y = first; y < first + highestLine; ++y)
            counts.push_back(inkCount(ink, {band.left(), y, band.width(), 1}));
        const auto emptiest = std::ranges::min_element(counts);
        if (*emptiest > std::ranges::max(counts) / 20)
            break;
        const int cut = first + int(emptiest - counts.begin());
        blocks.emplace_back(band.topLeft(), QPoint(band.right(), cut));
        band.setTop(cut + 1);
    }
    blocks.push_back(band);
}

// Tesseract expects the lines of a block to be alike: it drops a heading among them, and mixes those of a sidebar into
// the ones beside it.
static void addBlocks(std::vector<QRect> &blocks, const QImage &ink, QRect area)
{
    const auto hasSeveralLines = [&](QRect column) { return partsOf(ink, column, Qt::Vertical, lineGap).size() > 1; };
    bool canJoin = false;
    for (const QRect &band : partsOf(ink, area, Qt::Vertical, lineGap)) {
        const std::vector<QRect> columns = partsOf(ink, band, Qt::Horizontal, columnGap);
        const bool isUneven = std::ranges::any_of(columns, hasSeveralLines);
        const bool isPlainLine = !isUneven && band.height() <= highestLine;
        if (isUneven)
            std::ranges::for_each(columns, [&](QRect column) { addBlocks(blocks, ink, column); });
        else if (isPlainLine && canJoin && band.bottom() - blocks.back().top() < usualHeight)
            blocks.back() |= band;
        else
            addBand(blocks, ink, band);
        canJoin = isPlainLine;
    }
}

std::vector<Strip> Strip::of(const QImage &ink)
{
    std::vector<QRect> blocks;
    addBlocks(blocks, ink, ink.rect());
    std::vector<Strip> strips;
    for (const QRect &block : blocks)
        strips.push_back({withMargin(ink, block)});
    return strips;
}

static QRect boxOf(const tesseract::ResultIterator &word)
{
    int left = 0, top = 0, right = 0, bottom = 0;
    word.BoundingBox(RIL_WORD, &left, &top, &right, &bottom);
    return {left, top, right - left, bottom - top};
}

// Tesseract often reads the underscore of `m_name` as a blank. It is in the box of the next word all the same: a low
// stroke with nothing above it, which unlike an underline does not go on below the word before.
static bool beginsWithUnderscore(const QImage &ink, QRect word, QRect before)
{
    const int length = word.height() / 3;
    const QRect stroke(word.left() + 1, before.bottom() + 2, length, word.bottom() - before.bottom() - 1);
    const QRect above(stroke.left() + 1, word.top(), length, before.bottom() - word.top());
    return word.left() - before.right() < length && stroke.isValid() && hasInk(ink, stroke) && !hasInk(ink, above) &&
           !hasInk(ink, stroke.translated(-2 * length, 0));
}

void Strip::read(tesseract::TessBaseAPI &reader)
{
    // The search for columns tears lines of code apart and drops some. But what has no blank row for so long is a photo
    // or columns, and would take seconds as one block.
    reader.SetPageSegMode(ink.height() > highestBlock ? tesseract::PSM_AUTO : tesseract::PSM_SINGLE_BLOCK);
    reader.SetImage(ink.constBits(), ink.width(), ink.height(), 1, int(ink.bytesPerLine()));
    reader.SetSourceResolution(192);
    reader.Recognize(nullptr);

    const std::unique_ptr<tesseract::ResultIterator> word(reader.GetIterator());
    QRect before;
    for (bool hasMore = word != nullptr; hasMore; hasMore = word->Next(RIL_WORD)) {
        const std::unique_ptr<char[]> bytes(word->GetUTF8Text(RIL_WORD));
        const QString letters = QString::fromUtf8(bytes.get()).trimmed();
        if (letters.isEmpty())
            continue;
        const QRect box = boxOf(*word);
        if (!text.isEmpty() && word->IsAtBeginningOf(RIL_TEXTLINE))
            text += u'\n';
        else if (!text.isEmpty())
            text += letters.front().isLetterOrNumber() && beginsWithUnderscore(ink, box, before) ? u'_' : u' ';
        text += letters;
        confidences.push_back(word->Confidence(RIL_WORD));
        before = box;
    }
    // In a monospaced font two colons stand so far apart that a blank is seen between them.
    text.replace(u": :"_s, u"::"_s);
}
