/*
 * Maps preview addresses to files below one folder, and opens them. route() checks the address,
 * lists the paths it could mean and takes the first that has() accepts; open() then starts from
 * the folder as it was resolved in the constructor. typeOf() doubles as the list of what may be
 * served, since a path without a type gets no route.
 */
#include "engine/site/SiteFolder.h"

#include "base/Problem.h"
#include "engine/site/Site.h"
#include "platform/openInside.h"
#include "platform/Paths.h"
#include "platform/WebSite.h"

#include <QFileInfo>
#include <QHash>

#include <sys/stat.h>

#include <algorithm>

using namespace Qt::StringLiterals;

static const QString previewHost = u"preview"_s;

bool SiteRoute::isPage() const
{
    return SiteFolder::typeOf(path) == "text/html";
}

static FileRevision revisionOf(const struct stat &status)
{
    // Seconds and nanoseconds become one number: 5 s and 20 ns give 5,000,000,020.
    return {status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec, status.st_size, status.st_ino};
}

std::optional<FileRevision> FileRevision::of(const QString &file)
{
    struct stat status = {};
    // lstat() doesn't follow links, so a link put in place of a served file shows up as a changed
    // revision.
    if (lstat(QFile::encodeName(file).constData(), &status) != 0)
        return std::nullopt;
    return revisionOf(status);
}

FileRevision FileRevision::of(const QFile &openFile)
{
    struct stat status = {};
    // Asks the open descriptor, not the path, so the revision belongs to the bytes about to be
    // read even if the path has been replaced since.
    fstat(openFile.handle(), &status);
    return revisionOf(status);
}

SiteFolder::SiteFolder(const QString &root) : m_root(root), m_realRoot(Paths::canonical(root)) {}

bool SiteFolder::isInside(const QString &project) const
{
    return Paths::isInside(m_realRoot, Paths::canonical(project));
}

QUrl SiteFolder::address(const QString &path)
{
    QUrl address;
    address.setScheme(WebSite::scheme);
    address.setHost(previewHost);
    // DecodedMode takes a percent sign as part of the name: "a%20b.css" becomes "a%2520b.css",
    // which route() decodes back to the same name.
    address.setPath(u'/' + path, QUrl::DecodedMode);
    return address;
}

bool SiteFolder::isPreviewAddress(const QUrl &address)
{
    return address.scheme() == WebSite::scheme && address.host() == previewHost;
}

QByteArray SiteFolder::typeOf(const QString &name)
{
    static const QHash<QString, QByteArray> types{
        {u"html"_s, "text/html"},
        {u"htm"_s, "text/html"},
        {u"css"_s, "text/css"},
        {u"js"_s, "text/javascript"},
        {u"mjs"_s, "text/javascript"},
        {u"wasm"_s, "application/wasm"},
        {u"png"_s, "image/png"},
        {u"jpg"_s, "image/jpeg"},
        {u"jpeg"_s, "image/jpeg"},
        {u"gif"_s, "image/gif"},
        {u"svg"_s, "image/svg+xml"},
        {u"ico"_s, "image/vnd.microsoft.icon"},
        {u"webp"_s, "image/webp"},
        {u"avif"_s, "image/avif"},
        {u"woff"_s, "font/woff"},
        {u"woff2"_s, "font/woff2"},
        {u"ttf"_s, "font/ttf"},
        {u"otf"_s, "font/otf"},
        {u"mp4"_s, "video/mp4"},
        {u"webm"_s, "video/webm"},
        {u"mp3"_s, "audio/mpeg"},
        {u"wav"_s, "audio/wav"},
    };
    // Only what follows the last dot counts, in any case: "app.min.JS" is a script.
    return types.value(QFileInfo(name).suffix().toLower());
}

// The order decides which file wins. "about" tries about.html, about.htm, about/index.html and
// about/index.htm; "about/" tries only the last two; "site.css" stands for itself.
static QStringList candidatesFor(const QString &path, bool namesFolder)
{
    if (path.isEmpty())
        return {u"index.html"_s, u"index.htm"_s};
    const QStringList indexes{path + u"/index.html"_s, path + u"/index.htm"_s};
    if (namesFolder)
        return indexes;
    if (!QFileInfo(path).suffix().isEmpty())
        return {path};
    return QStringList{path + u".html"_s, path + u".htm"_s} + indexes;
}

std::optional<SiteRoute> SiteFolder::route(const QUrl &address) const
{
    const QString decoded = address.path(QUrl::FullyDecoded);
    const QStringList parts = decoded.split(u'/', Qt::SkipEmptyParts);
    // The ban on a leading dot covers hidden files as well as "..", so no address climbs out of
    // the folder.
    if (!isPreviewAddress(address) || decoded.contains(QChar::Null) ||
        std::ranges::any_of(parts, [](const QString &part) { return part.startsWith(u'.'); }))
        return std::nullopt;

    const bool endsWithSlash = decoded.endsWith(u'/');
    for (const QString &path : candidatesFor(parts.join(u'/'), endsWithSlash)) {
        if (typeOf(path).isEmpty() || !has(path))
            continue;
        SiteRoute route{file(path), path, {}};
        // A folder index has as many slashes as the address has parts: "docs" is one part, and
        // "docs/index.html" has one slash, while "docs.html" has none. Without the final slash, a
        // browser would resolve the page's relative links against the parent folder.
        const bool isFolderIndex = path.count(u'/') == parts.size();
        if (isFolderIndex && !endsWithSlash) {
            route.directoryURL = address;
            route.directoryURL.setPath(address.path(QUrl::FullyEncoded) + u'/', QUrl::TolerantMode);
        }
        return route;
    }
    return std::nullopt;
}

bool SiteFolder::has(const QString &path) const
{
    // The resolved path must be the very path asked for, which refuses a link even when its target
    // lies inside the folder.
    return Paths::canonical(file(path)) == m_realRoot + u'/' + path && Site::valid(file(path), m_root);
}

std::unique_ptr<QFile> SiteFolder::open(const QString &path) const
{
    try {
        // The path is given from the root of the file system, so "/home/site" and "a.css" become
        // "home/site/a.css".
        return openInside(u"/"_s, m_realRoot.mid(1) + u'/' + path);
    } catch (const Problem &) {
        return nullptr;
    }
}
