#pragma once

#include <QDateTime>
#include <QStringList>

#include <optional>

/// Finds the pages of the web site that a project folder holds.
///
/// Files and folders are absolute paths; "page path" means one relative to the folder. Nothing here throws: what can't
/// be read is not there. Any thread may ask; each call reads the disk.
namespace Site {
inline constexpr qint64 mostBytes = 31'999'999;

/// Whether the name is that of an HTML file.
bool isPage(const QString &path);

/// Whether a file may be shown or served: visible, regular, under 32 MB, and inside the folder after following links.
bool valid(const QString &file, const QString &folder);

/// Whether a page only works after a build, as one does that loads TypeScript. Reads the first 128,000 bytes.
bool requiresBuild(const QByteArray &page);

/// The page that the site begins with: the preferred page path if it still works, else the first usual one.
std::optional<QString> entry(const QString &folder, const QString &preferred = {});

/// The built page to show in place of a source page that requires a build.
std::optional<QString> builtEntry(const QString &page, const QString &folder);

/// The page that a remembered page path names, if it would still be chosen as the site's entry.
std::optional<QString> savedHomepage(const QString &pagePath, const QString &folder, const QString &preferred = {});

/// The page that shows best what was edited last in the folder, and not before the given time. The page that is already
/// shown is kept when it fits.
std::optional<QString> recent(const QString &folder, const QDateTime &since = {}, const QString &existing = {});

/// The page paths of a site, relative to the folder of its entry, which comes first.
QStringList pages(const QString &entry);
}
