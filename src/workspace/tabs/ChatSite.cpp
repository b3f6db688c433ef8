#include "workspace/tabs/ChatSite.h"

#include "engine/library/ThreadInfo.h"
#include "engine/site/Site.h"
#include "platform/Paths.h"

std::optional<QString> ChatSite::entry(const ThreadInfo *chat, const QString &root)
{
    return root.isEmpty() ? std::nullopt : Site::entry(root, chat ? chat->sitePath : QString());
}

bool ChatSite::matchesEntry(const QString &entry, const ThreadInfo &chat)
{
    return chat.sitePath.isEmpty() || Paths::isSame(entry, chat.folder.toLocalFile() + u'/' + chat.sitePath);
}

bool ChatSite::accepts(const QString &entry, const ThreadInfo &chat)
{
    return Site::valid(entry, chat.folder.toLocalFile()) && matchesEntry(entry, chat);
}

void ChatSite::remember(const QString &entry, ThreadInfo &chat)
{
    if (!matchesEntry(entry, chat))
        chat.previewPage.clear();
    chat.sitePath = Paths::relative(entry, chat.folder.toLocalFile());
}

// A link to somebody else's documentation is no page of the project.
static bool namesPage(const QString &text)
{
    for (auto word = text.begin(); word != text.end();) {
        const auto end = std::find_if(word, text.end(), [](QChar character) { return character.isSpace(); });
        const QStringView view(word, end);
        if (view.contains(u".html", Qt::CaseInsensitive) && !view.contains(u"://"))
            return true;
        word = end == text.end() ? end : end + 1;
    }
    return false;
}

bool ChatSite::isMentioned(const ThreadInfo &chat)
{
    return std::ranges::any_of(chat.lines,
        [&](const Line &line) { return namesPage(line.text) || std::ranges::any_of(line.actions, namesPage); });
}
