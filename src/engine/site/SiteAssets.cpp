/*
 * Answers a page's requests from one site folder and keeps the notes that SiteRefresh::decide()
 * compares with the disk. serve() turns an address into a route, opens the file, takes its
 * revision, and notes both revision and digest under the relative path. Serving a page starts the
 * notes afresh, so they cover that page and what is asked for after it. The two acknowledge
 * methods bring the notes forward without serving anything, once a change on disk has been dealt
 * with in place.
 */
#include "engine/site/SiteAssets.h"

#include "engine/site/withPolicy.h"
#include "platform/Crypto.h"

static constexpr qsizetype mostTrackedFiles = 256;

QStringList SiteAssets::servedFiles() const
{
    QStringList files;
    for (const QString &path : m_served.loaded.keys())
        files.append(m_folder.file(path));
    files.sort();
    return files;
}

std::optional<WebSite::Resource> SiteAssets::serve(const QUrl &address)
{
    const std::optional<SiteRoute> route = m_folder.route(address);
    if (!route) {
        // A noted address makes SiteRefresh::decide() reload as soon as a file for it turns up.
        // Pages and endings without a known type are not noted.
        const QByteArray type = SiteFolder::typeOf(address.fileName());
        if (!type.isEmpty() && type != "text/html" && hasRoom())
            m_served.missing.insert(address);
        return std::nullopt;
    }
    std::unique_ptr<QFile> file = m_folder.open(route->path);
    if (!file)
        return std::nullopt;

    // Before the bytes are read, so that an edit in between is found by the next refresh.
    const FileRevision revision = FileRevision::of(*file);
    Resource resource{SiteFolder::typeOf(route->path), {}, {}};
    // A page is read whole at any size, because the policy has to go into its bytes.
    if (!route->isPage() && revision.size > ServedFiles::mostComparedBytes) {
        resource.file = std::move(file);
    } else {
        resource.bytes = file->read(revision.size);
        if (file->error() != QFile::NoError)
            return std::nullopt;
    }

    if (route->isPage()) {
        // Has to come before record(), whose entry for the page would otherwise be wiped.
        m_served = {};
        if (resource.bytes.size() <= ServedFiles::mostDocumentBytes)
            m_served.document = resource.bytes;
    }
    m_served.missing.remove(address);
    record(route->path, revision, resource);
    // Comes after record(), so that digest and document match the file on disk, which has no
    // policy in it.
    if (route->isPage())
        resource.bytes = withPolicy(resource.bytes);
    return resource;
}

bool SiteAssets::hasRoom() const
{
    return m_served.loaded.size() + m_served.missing.size() < mostTrackedFiles;
}

void SiteAssets::record(const QString &path, const FileRevision &revision, const Resource &resource)
{
    // A file that is tracked needs no room. With its old revision, a swapped style sheet would be swapped for ever.
    if (!hasRoom() && !m_served.loaded.contains(path))
        return;
    m_served.loaded.insert(path, revision);
    if (revision.size <= ServedFiles::mostComparedBytes)
        m_served.fingerprints.insert(path, Crypto::sha256(resource.bytes));
    else
        m_served.fingerprints.remove(path);
}

void SiteAssets::acknowledgeUnchanged(const QHash<QString, FileRevision> &revisions)
{
    // Replaces the old revisions only. The digests still hold, as the bytes are the same.
    m_served.loaded.insert(revisions);
}

void SiteAssets::acknowledgeInline(const InlineEdit &edit)
{
    // The next edit is compared with this text, so document, digest and revision move on together.
    m_served.document = edit.data;
    m_served.fingerprints.insert(edit.path, Crypto::sha256(edit.data));
    m_served.loaded.insert(edit.path, edit.revision);
}
