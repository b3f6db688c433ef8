#pragma once

#include <QFile>
#include <QUrl>

#include <memory>
#include <optional>

/// The file that an address of a preview stands for.
struct SiteRoute
{
    QString file;
    /// The same file relative to the site's folder.
    QString path;
    /// The address with a slash appended, if it names a folder and lacks one. Otherwise empty.
    QUrl directoryURL;

    bool isPage() const;

    bool operator==(const SiteRoute &) const = default;
};

/// Tells one version of a file from another without reading it.
struct FileRevision
{
    /// In nanoseconds.
    qint64 modified = 0;
    qint64 size = 0;
    quint64 inode = 0;

    /// A link has a revision of its own.
    static std::optional<FileRevision> of(const QString &file);
    static FileRevision of(const QFile &openFile);

    bool operator==(const FileRevision &) const = default;
};

/// The folder of a site's entry page, and which of its files a preview may have. Any thread may ask.
class SiteFolder
{
public:
    explicit SiteFolder(const QString &root);

    /// The address under which a preview shows a path of its site.
    static QUrl address(const QString &path);
    static bool isPreviewAddress(const QUrl &address);
    /// The MIME type by the name's ending. Empty for what a preview never gets.
    static QByteArray typeOf(const QString &name);

    QString root() const { return m_root; }
    /// False when a link had taken the folder's place before it was resolved.
    bool isInside(const QString &project) const;
    QString file(const QString &path) const { return m_root + u'/' + path; }

    std::optional<SiteRoute> route(const QUrl &address) const;
    /// True for a file that Site::valid() accepts and that no link leads to.
    bool has(const QString &path) const;
    /// Null when the file can't be read, or a link has been put in its way.
    std::unique_ptr<QFile> open(const QString &path) const;

private:
    QString m_root;
    /// Resolved once, so that a link put in the folder's place later leads nowhere.
    QString m_realRoot;
};
