#pragma once

#include "engine/site/SiteFolder.h"

#include <QHash>
#include <QSet>
#include <QStringList>

/// What a preview has been given since its last page, that page included. Paths are relative to the site's folder.
struct ServedFiles
{
    /// A larger file has no fingerprint.
    static constexpr qint64 mostComparedBytes = 4'000'000;
    /// A larger page is not kept as `document`.
    static constexpr qint64 mostDocumentBytes = 1'000'000;

    QHash<QString, FileRevision> loaded;
    /// SHA-256 digests.
    QHash<QString, QByteArray> fingerprints;
    /// The style sheets, scripts, pictures and other assets that the page asked for in vain.
    QSet<QUrl> missing;
    /// The page as it was in its file.
    std::optional<QByteArray> document;

    bool hasSameFilesAs(const ServedFiles &other) const { return loaded == other.loaded && missing == other.missing; }
};

/// An edit of a page that changes nothing but the text of its first `<style>` element.
struct InlineEdit
{
    QString path;
    FileRevision revision;
    /// The whole page after the edit.
    QByteArray data;
    QString before;
    QString after;

    /// Returns std::nullopt when anything else has changed.
    static std::optional<InlineEdit> between(
        const QString &path, const FileRevision &revision, const QByteArray &previous, const QByteArray &data);
};

/// What it takes to bring a preview up to date with the disk.
struct SiteRefresh
{
    /// The new revisions of files that were written again with the same bytes.
    QHash<QString, FileRevision> unchanged;
    /// Changed style sheets, as "/css/site.css".
    QStringList styles;
    std::optional<InlineEdit> inlineEdit;
    /// When true, the other fields are empty.
    bool reload = false;

    bool changesPage() const { return reload || !styles.isEmpty() || inlineEdit; }

    /// Reads only files whose revision has changed. Every doubt ends in a reload. Any thread may ask.
    static SiteRefresh decide(const SiteFolder &folder, const ServedFiles &served);
};
