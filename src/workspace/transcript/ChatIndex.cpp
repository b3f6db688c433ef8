#include "workspace/transcript/ChatIndex.h"

#include "base/Characters.h"
#include "base/Folding.h"
#include "engine/turn/ReplySegment.h"

#include <QRegularExpression>

using namespace Qt::StringLiterals;

static std::string foldedBytes(const QString &text)
{
    return Folding::folded(text).toStdString();
}

static MarkedText marked(const QString &query, const QString &text)
{
    const std::optional<Folding::Hit> hit = Folding::find(query, text);
    if (!hit)
        return {text};
    return {text.first(hit->start), text.sliced(hit->start, hit->length), text.sliced(hit->start + hit->length)};
}

static QString excerptOf(const QString &query, const QString &text)
{
    static const QRegularExpression lineBreak(u"\\R"_s);
    const qsizetype hit = Folding::find(query, text).value().start;
    const qsizetype start = hit - Characters::last(26, text.first(hit)).size();
    const QString piece = Characters::first(130, text.sliced(start)).replace(lineBreak, u" "_s);
    return start > 0 ? u'…' + piece : piece;
}

ChatIndex ChatIndex::of(const QList<ThreadInfo> &chats, const ProjectNames &names)
{
    ChatIndex index;
    for (const ThreadInfo &chat : chats) {
        const QString project = names[chat.folder];
        Entry entry{chat, project, foldedBytes(chat.title()), foldedBytes(project), {}};
        for (const Line &line : chat.lines)
            entry.foldedLines.push_back(foldedBytes(messageText(line)));
        index.m_entries.append(std::move(entry));
    }
    return index;
}

QList<ChatMatch> ChatIndex::all(const QList<ThreadInfo> &chats, const ProjectNames &names)
{
    QList<ChatMatch> matches;
    matches.reserve(chats.size());
    for (const ThreadInfo &chat : chats)
        matches.append({chat.id, chat.pinned, {chat.title()}, {names[chat.folder]}});
    return matches;
}

QList<ChatMatch> ChatIndex::find(const QString &query) const
{
    const std::string wanted = foldedBytes(query);
    if (wanted.empty())
        return {};
    const auto holdsIt = [&](const std::string &folded) { return folded.find(wanted) != std::string::npos; };
    QList<ChatMatch> matches;
    for (const auto &[chat, project, foldedTitle, foldedProject, foldedLines] : m_entries) {
        if (holdsIt(foldedTitle) || holdsIt(foldedProject)) {
            matches.append({chat.id, chat.pinned, marked(query, chat.title()), marked(query, project)});
            continue;
        }
        const auto newest = std::find_if(foldedLines.rbegin(), foldedLines.rend(), holdsIt);
        if (newest == foldedLines.rend())
            continue;
        const Line &line = chat.lines[foldedLines.rend() - newest - 1];
        const MarkedText excerpt = marked(query, excerptOf(query, messageText(line)));
        matches.append({chat.id, chat.pinned, {chat.title()}, {project}, line.id, excerpt});
    }
    return matches;
}
