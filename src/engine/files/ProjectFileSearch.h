#pragma once

#include <QStringList>

#include <optional>

/// A file or folder of a project.
struct ProjectEntry
{
    QString path;
    bool isFolder = false;

    bool operator==(const ProjectEntry &) const = default;
};

/// Decides which files of a project the user and the agent's context may see.
///
/// Hidden files, keys, what holds secrets, dependencies, and whatever is reached through a link stay out. All paths are
/// absolute. Any thread may ask; each call reads the disk.
class ProjectFileSearch
{
public:
    explicit ProjectFileSearch(const QString &root);

    /// The rule for a single part of a path below the root.
    static bool allowsName(const QString &name);

    bool allowed(const QString &file) const;

    /// The text of a file of at most 2 MB. Throws a Problem when it can't be shown.
    QString read(const QString &file) const;
    /// std::nullopt for what is not UTF-8, or holds a NUL.
    static std::optional<QString> asText(const QByteArray &bytes);

    /// What lies in a folder, in no order. Recursive: the files of all its folders, without the folders.
    QList<ProjectEntry> entries(const QString &folder, bool recursive) const;

    /// Folders first, then by name as people count.
    static bool comesBefore(const ProjectEntry &entry, const ProjectEntry &other);

    /// At most 12 files whose path below the root contains the query, those with a fitting name first.
    QStringList matches(const QString &query) const;

private:
    QString relativePath(const QString &file) const;

    QString m_root;
};
