#include "base/Folding.h"

#include <QHash>

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

#include <array>

namespace {
/// What each unit of UTF-16 becomes.
class FoldingTable
{
public:
    FoldingTable();

    /// Nearly always one unit. None for an accent of its own, two for "ß".
    QStringView operator[](QChar unit) const
    {
        const char16_t &single = m_singles[unit.unicode()];
        return single != notSingle ? QStringView(&single, 1) : other(unit);
    }

private:
    static constexpr char16_t notSingle = 0xffff;

    QStringView other(QChar unit) const
    {
        const auto found = m_others.constFind(unit);
        return found == m_others.cend() ? QStringView() : QStringView(*found);
    }

    std::array<char16_t, 0x10000> m_singles;
    QHash<QChar, QString> m_others;
};
}

// Marks above and below letters, and the vowel points of Hebrew and Arabic. Other marks make another sound or sign.
static bool isAccent(UChar32 character)
{
    const int position = u_getCombiningClass(character);
    return position >= 200 || (position >= 10 && position <= 35);
}

static QString foldedByUnicode(char16_t unit)
{
    UErrorCode status = U_ZERO_ERROR;
    const icu::UnicodeString parts =
        icu::Normalizer2::getNFDInstance(status)->normalize(icu::UnicodeString(unit), status);
    icu::UnicodeString bare;
    for (int32_t i = 0; i < parts.length(); ++i) {
        if (!isAccent(parts[i]))
            bare += parts[i];
    }
    // What has lost nothing stays in one piece, or a syllable of Korean would be found inside a longer one.
    if (bare == parts && parts.length() > 1)
        bare = unit;
    bare.foldCase();
    return QString::fromUtf16(bare.getBuffer(), bare.length());
}

FoldingTable::FoldingTable()
{
    for (char32_t code = 0; code < m_singles.size(); ++code) {
        const auto unit = char16_t(code);
        m_singles[unit] = unit;
        // Working out all of them would take a frame, and most are ideographs.
        if (!u_hasBinaryProperty(unit, UCHAR_CASED) && !isAccent(unit) && (unit >= 0x3400 || !u_isalpha(unit)))
            continue;
        const QString folded = foldedByUnicode(unit);
        m_singles[unit] = folded.size() == 1 ? folded[0].unicode() : notSingle;
        if (folded.size() > 1)
            m_others.insert(unit, folded);
    }
    // To Unicode a stroke is part of the letter, to people an accent.
    for (const QStringView letters : {u"oØø", u"lŁł", u"dĐđ"}) {
        for (const QChar stroked : letters.sliced(1))
            m_singles[stroked.unicode()] = letters[0].unicode();
    }
}

static const FoldingTable &foldingTable()
{
    static const FoldingTable table;
    return table;
}

QString Folding::folded(QStringView text)
{
    const FoldingTable &table = foldingTable();
    QString result(text.size(), Qt::Uninitialized);
    QChar *units = result.data();
    qsizetype size = 0;
    for (const QChar unit : text) {
        const QStringView folded = table[unit];
        if (folded.size() == 1) {
            units[size++] = folded[0];
            continue;
        }
        // So there is always room for one unit for each that is still to come.
        result.resize(result.size() + folded.size() - 1);
        units = result.data();
        size = std::ranges::copy(folded, units + size).out - units;
    }
    return result;
}

std::optional<Folding::Hit> Folding::find(QStringView query, QStringView text)
{
    const QString wanted = folded(query);
    const qsizetype foldedStart = wanted.isEmpty() ? -1 : folded(text).indexOf(wanted);
    if (foldedStart < 0)
        return std::nullopt;

    // Hits are rare, so the way back is walked instead of being noted for every text.
    const FoldingTable &table = foldingTable();
    qsizetype start = 0;
    qsizetype passed = 0;
    while (passed + table[text[start]].size() <= foldedStart)
        passed += table[text[start++]].size();
    qsizetype end = start;
    while (end < text.size() && (passed < foldedStart + wanted.size() || table[text[end]].isEmpty()))
        passed += table[text[end++]].size();
    return Hit{start, end - start};
}
