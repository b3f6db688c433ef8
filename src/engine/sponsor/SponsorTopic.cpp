#include "engine/sponsor/SponsorTopic.h"

#include <QByteArrayList>
#include <QHash>

#include <unicode/uchar.h>

#include <array>
#include <numeric>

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

// A word is kept as a number, with five bits for each of its last twelve letters, which are the same in
// both cases. Every keyword is shorter.
static quint64 withLetter(quint64 word, UChar32 letter)
{
    // No keyword has a letter beyond ASCII, so it doesn't matter which one that is.
    return word << 5 | (letter < 0x80 ? letter & 31 : 31);
}

static QHash<quint64, size_t> listsByWord()
{
    QHash<quint64, size_t> lists;
    for (size_t list = 0; list < keywordLists.size(); ++list) {
        for (const QByteArray &word : QByteArray(keywordLists[list].words).split(' '))
            lists.insert(std::accumulate(word.begin(), word.end(), quint64(0), withLetter), list);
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
        return (point >= 'a' && point <= 'z') || (point >= 'A' && point <= 'Z');
    return continuesCharacter(point) ? isInWord : u_isUAlphabetic(point);
}

std::optional<SponsorTopic> classify(QStringView text)
{
    static const QHash<quint64, size_t> lists = listsByWord();
    size_t first = keywordLists.size();
    for (qsizetype next = 0; next < text.size() && first > 0;) {
        quint64 word = 0;
        while (next < text.size()) {
            UChar32 point;
            U16_NEXT(text.utf16(), next, text.size(), point);
            if (!belongsToWord(point, word != 0))
                break;
            word = withLetter(word, point);
        }
        first = std::min(first, lists.value(word, first));
    }
    return first < keywordLists.size() ? keywordLists[first].topic : SponsorTopic::software;
}
