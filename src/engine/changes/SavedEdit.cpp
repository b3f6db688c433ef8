/*
 * Decides which edits are kept, and ties each to the content it left behind, so that a later
 * change of the file shows.
 */
#include "engine/changes/SavedEdit.h"

#include "engine/files/ProjectFileSearch.h"
#include "platform/Crypto.h"

#include <QStringList>

#include <algorithm>

static constexpr qsizetype mostPatchBytes = 262'144;
static constexpr qsizetype mostContentBytes = 524'287;

std::optional<SavedEdit> SavedEdit::of(const QString &path, const QString &patch, const QString &content)
{
    const QByteArray bytes = content.toUtf8();
    const bool isAllowed = std::ranges::all_of(path.split(u'/'), &ProjectFileSearch::allowsName);
    // The limits count bytes of UTF-8, not characters. One name that isn't allowed, of a folder or
    // the file, refuses the edit.
    if (!patch.startsWith(QStringLiteral("@@ ")) || patch.toUtf8().size() > mostPatchBytes ||
        bytes.size() > mostContentBytes || !isAllowed)
        return {};
    return SavedEdit{path, patch, Crypto::sha256(bytes)};
}

bool SavedEdit::matches(const QString &content) const
{
    return Crypto::sha256(content.toUtf8()) == digest;
}
