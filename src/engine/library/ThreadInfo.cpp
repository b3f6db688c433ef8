#include "engine/library/ThreadInfo.h"

#include "base/Characters.h"

static constexpr int mostInTitle = 54;
static constexpr int mostEdits = 80;
static constexpr qsizetype mostPatchBytes = 262'144;

QString ThreadInfo::title() const
{
    if (!name.isEmpty())
        return name;
    return lines.isEmpty() ? QStringLiteral("New chat") : Characters::first(mostInTitle, lines.first().text);
}

void ThreadInfo::rememberEdit(const std::optional<SavedEdit> &edit, const QString &path)
{
    savedEdits.removeIf([&](const SavedEdit &known) { return known.path == path; });
    if (!edit)
        return;
    QList<SavedEdit> kept{*edit};
    // Below zero when the new patch alone is too long; it is kept all the same.
    qsizetype bytesLeft = mostPatchBytes - edit->patch.toUtf8().size();
    for (const SavedEdit &known : std::as_const(savedEdits)) {
        const qsizetype size = known.patch.toUtf8().size();
        if (kept.size() >= mostEdits || size > bytesLeft)
            continue;
        kept.append(known);
        bytesLeft -= size;
    }
    savedEdits = kept;
}
