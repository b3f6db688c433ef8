/*
 * Finds earlier messages that contain all the words of a query, and gives excerpts of them to the
 * model. The search narrows step by step: the chats are chosen first, then taken in their given
 * order, each from its newest line back, until one message matches or the chat is exhausted.
 */
#include "engine/tools/chatMatches.h"

#include "base/Characters.h"
#include "base/Folding.h"
#include "engine/turn/ReplySegment.h"

#include <algorithm>

using namespace Qt::StringLiterals;

static constexpr qsizetype mostWords = 12;
static constexpr qsizetype mostEntries = 6;
static constexpr qsizetype excerptCharacters = 600;
static constexpr qsizetype charactersBeforeHit = 180;

// The text around the first word, if it has all of them. Only that word is found whatever its accents are.
static std::optional<QString> excerptOf(const QString &text, const QStringList &words)
{
    const std::optional<Folding::Hit> hit = Folding::find(words.first(), text);
    const auto occurs = [&text](const QString &word) { return text.contains(word, Qt::CaseInsensitive); };
    if (!hit || !std::all_of(words.begin() + 1, words.end(), occurs))
        return std::nullopt;
    // With plain letters, a hit at 500 makes the excerpt begin at 320, and a hit at 50 makes it
    // begin at 0. The start is computed from the size of this string, since one character can take
    // several UTF-16 units.
    const QString before = Characters::last(charactersBeforeHit, text.first(hit->start));
    return Characters::first(excerptCharacters, text.sliced(hit->start - before.size()));
}

static std::optional<QString> entryOf(const ThreadInfo &chat, const QStringList &words)
{
    for (auto line = chat.lines.crbegin(); line != chat.lines.crend(); ++line) {
        if (line->previousProject || !line->failure.isEmpty())
            continue;
        if (const std::optional<QString> excerpt = excerptOf(messageText(*line), words))
            return chat.title() + (line->user ? u" · User\n"_s : u" · Assistant\n"_s) + *excerpt;
    }
    return std::nullopt;
}

QString chatMatches(const QList<ThreadInfo> &chats, const QString &query)
{
    // Words after the twelfth are ignored, so a match doesn't need them.
    const QStringList words = query.simplified().split(u' ', Qt::SkipEmptyParts).mid(0, mostWords);
    QStringList entries;
    for (const ThreadInfo &chat : chats) {
        // Checked before each chat, so no more messages are read after the sixth entry. It also
        // keeps an empty list from excerptOf(), which takes the first word without asking.
        if (words.isEmpty() || entries.size() == mostEntries)
            break;
        if (const std::optional<QString> entry = entryOf(chat, words))
            entries.append(*entry);
    }
    return entries.isEmpty() ? u"No matches."_s : entries.join(u"\n\n");
}

QString searchEarlierChats(const Library &library, const std::optional<QUrl> &project, const QString &query)
{
    QList<ThreadInfo> chats;
    for (const ThreadInfo &chat : library.threads) {
        if (chat.id != library.current && (!project || chat.folder == *project))
            chats.append(chat);
    }
    if (!project) {
        for (const Conversation &conversation : library.conversations)
            chats.append({.id = conversation.id, .lines = conversation.lines});
    }
    return chatMatches(chats, query);
}
