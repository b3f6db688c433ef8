/*
 * Compares what a preview was served with what is on disk now, and picks the mildest update that
 * will do. decide() hands each file with a new revision to addChange(), which either fills in the
 * result or returns false to call for a reload. InlineEdit::between() judges whether a changed
 * page differs only in its style text.
 */
#include "engine/site/SiteRefresh.h"

#include "platform/Crypto.h"

#include <algorithm>

using namespace Qt::StringLiterals;

std::optional<InlineEdit> InlineEdit::between(
    const QString &path, const FileRevision &revision, const QByteArray &previous, const QByteArray &data)
{
    // Only the bare lower-case tag is looked for; a page whose style tags all have attributes is
    // reloaded.
    const QByteArrayView opening = "<style>", closing = "</style>";
    const qsizetype tag = previous.indexOf(opening), start = tag + opening.size();
    const qsizetype oldEnd = previous.indexOf(closing), newEnd = data.indexOf(closing);
    // From "<style>a</style>" to "<style>bc</style>", start is 7 and the ends are 8 and 9; all
    // before 7 and all from the ends on must match. Checking the ends against start also catches a
    // missing closing tag (-1) and keeps first() within the data.
    if (tag < 0 || oldEnd < start || newEnd < start || previous.first(start) != data.first(start) ||
        previous.sliced(oldEnd) != data.sliced(newEnd))
        return std::nullopt;

    const QByteArray before = previous.sliced(start, oldEnd - start), after = data.sliced(start, newEnd - start);
    // The search for the end is case-sensitive, but HTML is not: a "</STYLE>" in the new text
    // would end the element early.
    if (!before.isValidUtf8() || !after.isValidUtf8() || after.toLower().contains("</style"))
        return std::nullopt;
    return InlineEdit{path, revision, data, QString::fromUtf8(before), QString::fromUtf8(after)};
}

// Adds what a file with a new revision calls for. False when only a reload will do.
static bool addChange(SiteRefresh &refresh, const QString &path, const SiteFolder &folder, const ServedFiles &served)
{
    const std::unique_ptr<QFile> file = folder.has(path) ? folder.open(path) : nullptr;
    if (!file)
        return false;
    const FileRevision revision = FileRevision::of(*file);
    const bool isRead = revision.size <= ServedFiles::mostComparedBytes;
    const QByteArray bytes = isRead ? file->read(revision.size) : QByteArray();

    // Catches files saved without a change. A file too large to be read has no digest, and so
    // always counts as changed.
    if (isRead && revision.size == served.loaded[path].size && Crypto::sha256(bytes) == served.fingerprints[path]) {
        refresh.unchanged.insert(path, revision);
        return true;
    }
    const QByteArray type = SiteFolder::typeOf(path);
    if (type == "text/css") {
        refresh.styles.append(u'/' + path);
        return true;
    }
    if (type != "text/html" || !served.document || revision.size > ServedFiles::mostDocumentBytes)
        return false;
    // Overwrites no earlier edit: serving a page clears the notes, so at most one page is among
    // them.
    refresh.inlineEdit = InlineEdit::between(path, revision, *served.document, bytes);
    return refresh.inlineEdit.has_value();
}

SiteRefresh SiteRefresh::decide(const SiteFolder &folder, const ServedFiles &served)
{
    const SiteRefresh reloading{{}, {}, {}, true};
    if (std::ranges::any_of(served.missing, [&](const QUrl &address) { return folder.route(address).has_value(); }))
        return reloading;
    SiteRefresh refresh;
    for (const auto &[path, revision] : served.loaded.asKeyValueRange()) {
        // A deleted file has no revision, which differs from any noted one; addChange() then fails
        // to open it, and a reload follows.
        if (FileRevision::of(folder.file(path)) != revision && !addChange(refresh, path, folder, served))
            return reloading;
    }
    return refresh;
}
