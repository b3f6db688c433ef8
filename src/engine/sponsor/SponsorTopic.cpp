#include "engine/sponsor/SponsorTopic.h"

#include <QByteArrayList>
#include <QHash>

#include <unicode/uchar.h>

#include <array>

namespace {
struct Keywords
{
    std::optional<SponsorTopic> topic;
    const char *words;
};

/// Of the lists that a text has a word of, the first decides.
constexpr auto keywordLists = std::to_array<Keywords>({
    {std::nullopt, "abortion abuse cancer depressed depression diagnosis hiv illness medication pregnancy pregnant "
                   "sexual suicidal suicide symptoms patient patients medical health therapy password secret secrets "
                   "ssn"},
    {SponsorTopic::deployment, "deploy deployment hosting vercel netlify cloud"},
    {SponsorTopic::git, "commit git github branch merge"},
    {SponsorTopic::testing, "test tests debug crash bug pytest jest"},
    {SponsorTopic::database, "sql postgres postgresql database supabase sqlite"},
    {SponsorTopic::mobile, "swift swiftui ios iphone android mobile"},
    {SponsorTopic::design, "design redesign ui figma prototype layout"},
    {SponsorTopic::web, "web website react html css frontend vue"},
});
}

static QHash<QByteArray, size_t> listsByWord()
{
    QHash<QByteArray, size_t> lists;
    for (size_t list = 0; list < keywordLists.size(); ++list) {
        for (const QByteArray &word : QByteArray(keywordLists[list].words).split(' '))
            lists.insert(word, list);
    }
    return lists;
}

// Such as an accent: it is a part of the character before it, whether that is a letter or not.
static bool continuesCharacter(UChar32 point)
{
    const int kind = u_getIntPropertyValue(point, UCHAR_GRAPHEME_CLUSTER_BREAK);
    return kind == U_GCB_EXTEND || kind == U_GCB_ZWJ || kind == U_GCB_SPACING_MARK;
}

static bool belongsToWord(UChar32 point, bool isInWord)
{
    if (point < 0x80)
        return point >= 'a' && point <= 'z';
    return continuesCharacter(point) ? isInWord : u_isUAlphabetic(point);
}

std::optional<SponsorTopic> classify(QStringView text)
{
    static const QHash<QByteArray, size_t> lists = listsByWord();
    const QString lowered = text.toString().toLower() + u' ';
    const char16_t *units = QStringView(lowered).utf16();
    size_t first = keywordLists.size();
    QByteArray word;
    for (qsizetype next = 0; next < lowered.size() && first > 0;) {
        UChar32 point;
        U16_NEXT(units, next, lowered.size(), point);
        if (belongsToWord(point, !word.isEmpty())) {
            // No keyword has a letter beyond ASCII, so it doesn't matter which one this is.
            word += point < 0x80 ? char(point) : '?';
        } else if (!word.isEmpty()) {
            first = std::min(first, lists.value(word, first));
            word.resize(0);
        }
    }
    return first < keywordLists.size() ? keywordLists[first].topic : SponsorTopic::software;
}
