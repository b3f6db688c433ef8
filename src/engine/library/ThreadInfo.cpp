/*
 * Derives a chat's titles and last request from its lines, and keeps its saved edits within
 * limits. A name given by the user goes before any text from the lines. rememberEdit() rebuilds
 * the list with the newest edit in front.
 */
#include "engine/library/ThreadInfo.h"

#include "base/Characters.h"

static constexpr int mostInTitle = 54;
static constexpr int mostInConversationTitle = 160;
static constexpr int mostEdits = 80;
static constexpr qsizetype mostPatchBytes = 262'144;

QString ThreadInfo::title() const
{
    if (!name.isEmpty())
        return name;
    return lines.isEmpty() ? QStringLiteral("New chat") : Characters::first(mostInTitle, lines.first().text);
}

static bool breaksLine(QChar unit)
{
    return QStringView(u"\n\v\f\r\u0085\u2028\u2029").contains(unit);
}

QString ThreadInfo::conversationTitle() const
{
    if (!name.isEmpty() || lines.isEmpty())
        return title();
    // One character more than is shown, to tell whether the line goes on: 160 characters stay as
    // they are, while 161 are cut to 160 and get an ellipsis.
    const QString beginning = Characters::first(mostInConversationTitle + 1, lines.first().text);
    const QString line = beginning.first(std::ranges::find_if(beginning, breaksLine) - beginning.begin());
    // The text begins with a line break, so title() has to do.
    if (line.isEmpty())
        return title();
    const QString shown = Characters::first(mostInConversationTitle, line);
    return shown == line ? line : shown + u'…';
}

QString ThreadInfo::lastRequest() const
{
    const auto request = std::ranges::find_if(lines.crbegin(), lines.crend(), &Line::user);
    return request == lines.crend() ? QString() : QString(request->text);
}

void ThreadInfo::rememberEdit(const std::optional<SavedEdit> &edit, const QString &path)
{
    // Removed first, so that a file never has two edits, and loses its only one when no new edit
    // is given.
    savedEdits.removeIf([&](const SavedEdit &known) { return known.path == path; });
    if (!edit)
        return;
    QList<SavedEdit> kept{*edit};
    // Below zero when the new patch alone is too long; it is kept all the same.
    qsizetype bytesLeft = mostPatchBytes - edit->patch.toUtf8().size();
    for (const SavedEdit &known : std::as_const(savedEdits)) {
        const qsizetype size = known.patch.toUtf8().size();
        // Goes on instead of stopping, since a smaller, older patch may still fit. After a new
        // patch of 200,000 bytes, 62,144 are left: one of 70,000 is skipped, and a later one of
        // 10,000 is kept.
        if (kept.size() >= mostEdits || size > bytesLeft)
            continue;
        kept.append(known);
        bytesLeft -= size;
    }
    savedEdits = kept;
}
