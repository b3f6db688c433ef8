#include "base/Cell.h"

#include <QLocale>

#include <unicode/uchar.h>

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr int tabColumns = 4;
// A letter under a heap of accents would be drawn as one piece of any size.
static constexpr int longestCell = 32;
static constexpr char32_t zeroWidthNonJoiner = 0x200C, zeroWidthJoiner = 0x200D, asEmoji = 0xFE0F;

// 0 beyond the end.
static char32_t codePointAt(QStringView line, qsizetype offset)
{
    if (offset >= line.size())
        return 0;
    const bool isPair = line[offset].isHighSurrogate() && offset + 1 < line.size() && line[offset + 1].isLowSurrogate();
    return isPair ? QChar::surrogateToUcs4(line[offset], line[offset + 1]) : line[offset].unicode();
}

static int unitsOf(char32_t point)
{
    return QChar::requiresSurrogates(point) ? 2 : 1;
}

static bool has(char32_t point, UProperty property)
{
    return u_hasBinaryProperty(UChar32(point), property);
}

// These two ranges are closed for good, and are asked for at every character.
static bool isFlagLetter(char32_t point)
{
    return point >= 0x1F1E6 && point <= 0x1F1FF;
}

static bool isSkinTone(char32_t point)
{
    return point >= 0x1F3FB && point <= 0x1F3FF;
}

static bool isAccent(char32_t point)
{
    return U_GET_GC_MASK(UChar32(point)) & (U_GC_MN_MASK | U_GC_ME_MASK);
}

static bool isUnseen(char32_t point)
{
    constexpr auto categories = U_GC_CC_MASK | U_GC_CF_MASK | U_GC_CS_MASK | U_GC_ZL_MASK | U_GC_ZP_MASK;
    return (U_GET_GC_MASK(UChar32(point)) & categories) || has(point, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

static bool isWide(char32_t point)
{
    const int width = u_getIntPropertyValue(UChar32(point), UCHAR_EAST_ASIAN_WIDTH);
    return width == U_EA_WIDE || width == U_EA_FULLWIDTH || isFlagLetter(point);
}

static char32_t codePointBefore(QStringView line, qsizetype offset)
{
    return codePointAt(line, offset - (line[offset - 1].isLowSurrogate() ? 2 : 1));
}

// A variation selector has no picture, so a row of them can carry a hidden text. One may follow what has variants.
static bool selectsVariant(QStringView line, qsizetype offset)
{
    const char32_t before = codePointBefore(line, offset);
    return has(codePointAt(line, offset), UCHAR_VARIATION_SELECTOR) &&
           (has(before, UCHAR_EMOJI) || has(before, UCHAR_IDEOGRAPHIC));
}

static bool isVirama(char32_t point)
{
    constexpr int virama = 9;
    return u_getCombiningClass(UChar32(point)) == virama;
}

static int joiningType(char32_t point)
{
    return u_getIntPropertyValue(UChar32(point), UCHAR_JOINING_TYPE);
}

// In the scripts of India both choose the form of a letter. In Persian a non-joiner parts two letters that would join;
// anywhere else nobody would see it.
static bool takesJoiner(QStringView line, qsizetype offset)
{
    const char32_t before = codePointBefore(line, offset), after = codePointAt(line, offset + 1);
    if (isVirama(before) || isVirama(after))
        return true;
    const int next = joiningType(after);
    return codePointAt(line, offset) == zeroWidthNonJoiner && joiningType(before) == U_JT_DUAL_JOINING &&
           (next == U_JT_DUAL_JOINING || next == U_JT_RIGHT_JOINING);
}

// How many units from the offset on belong to the character that began with `first`.
static int joinedUnits(QStringView line, qsizetype offset, char32_t first)
{
    const char32_t point = codePointAt(line, offset);
    if (isAccent(point))
        return !isUnseen(point) || selectsVariant(line, offset) ? unitsOf(point) : 0;
    if ((point == zeroWidthNonJoiner || point == zeroWidthJoiner) && takesJoiner(line, offset))
        return 1;
    if (isSkinTone(point) && has(first, UCHAR_EXTENDED_PICTOGRAPHIC))
        return unitsOf(point);
    if (point != zeroWidthJoiner || !has(first, UCHAR_EXTENDED_PICTOGRAPHIC))
        return 0;
    const char32_t joined = codePointAt(line, offset + 1);
    return has(joined, UCHAR_EXTENDED_PICTOGRAPHIC) ? 1 + unitsOf(joined) : 0;
}

Cell Cell::beyondAscii(QStringView line, qsizetype offset, qsizetype column)
{
    const char32_t first = codePointAt(line, offset);
    int length = unitsOf(first);
    if (first == u'\t')
        return {offset, column, length, tabColumns - int(column % tabColumns), tab};
    if (isUnseen(first) || isAccent(first))
        return {offset, column, length, 1, mark};

    // A flag is written as two letters.
    if (isFlagLetter(first) && isFlagLetter(codePointAt(line, offset + length)))
        length += 2;
    const bool takesTwo = isWide(first) || (codePointAt(line, offset + length) == asEmoji && has(first, UCHAR_EMOJI));
    while (length < longestCell) {
        const int joined = joinedUnits(line, offset + length, first);
        if (joined == 0)
            break;
        length += joined;
    }
    return {offset, column, length, takesTwo ? 2 : 1, takesTwo ? wide : narrow};
}

bool Cell::isEmoji(QStringView line) const
{
    return kind == wide && has(codePointAt(line, offset), UCHAR_EMOJI);
}

static bool isPrintableAscii(QChar unit)
{
    return unit >= u' ' && unit <= u'~';
}

Cell Cell::lastOfAsciiRun(QStringView line, qsizetype end) const
{
    const QStringView rest = line.first(std::clamp(end, offset, line.size())).sliced(offset);
    const qsizetype skipped = std::ranges::find_if_not(rest, isPrintableAscii) - rest.begin() - 1;
    return skipped > 0 ? at(line, offset + skipped, column + skipped) : *this;
}

static bool isBlank(QChar unit)
{
    constexpr QChar emptyBraillePattern(0x2800);
    return unit.isSpace() || unit == emptyBraillePattern;
}

QString withGapsMarked(const QString &text)
{
    // Less leaves something of what follows in sight on the smallest card, which shows five rows.
    constexpr qsizetype longGap = 100, manyBreaks = 5;
    QString shown;
    for (auto done = text.begin(); done != text.end();) {
        const auto gap = std::find_if(done, text.end(), isBlank);
        const auto next = std::find_if_not(gap, text.end(), isBlank);
        const qsizetype length = next - gap, breaks = std::count(gap, next, u'\n');
        shown += QStringView(done, gap);
        if (length < longGap && breaks < manyBreaks) {
            shown += QStringView(gap, next);
        } else {
            // A line break ends a command.
            const QChar edge = breaks > 0 ? u'\n' : u' ';
            const QString kind = breaks == length ? u"line breaks"_s : u"blanks"_s;
            shown += edge + u"⋯ %1 %2 ⋯"_s.arg(QLocale(QLocale::English).toString(length), kind) + edge;
        }
        done = next;
    }
    return shown;
}

QString withHiddenMarked(const QString &original)
{
    const QString text = withGapsMarked(original);
    QString shown;
    for (Cell cell = Cell::at(text, 0, 0); !cell.isEnd(); cell = cell.next(text)) {
        if (cell.kind == Cell::mark && text[cell.offset] != u'\n')
            shown += QChar::ReplacementCharacter;
        else
            shown += QStringView(text).sliced(cell.offset, cell.length);
    }
    return shown;
}

QString nameOnOneLine(const QString &name)
{
    // Lists ask for thousands at a time, and nearly all are plain.
    if (std::ranges::all_of(name, isPrintableAscii))
        return name;
    return withHiddenMarked(name).replace(u'\t', u'\u21e5').replace(u'\n', u'\u21b5');
}

QString nameInSentence(const QString &name)
{
    constexpr QChar similar(0x02CB);
    return u'`' + nameOnOneLine(name).replace(u'`', similar) + u'`';
}
