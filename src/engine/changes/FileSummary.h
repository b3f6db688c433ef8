#pragma once

#include "engine/changes/Change.h"

#include <QStringList>

/// What has changed in a project.
struct FileSummary
{
    /// Empty for a detached head. std::nullopt outside a work tree.
    std::optional<QString> branch = {};
    QList<Change> files = {};
    /// There are more new files than `files` holds.
    bool limited = false;
    /// The full names of what the changes can be compared against.
    QStringList refs = {};
    /// The ref whose merge base with HEAD they were compared against. Empty for HEAD itself.
    QString comparison = {};
    /// Git's error, when it could not list the files.
    QString failure = {};

    bool operator==(const FileSummary &) const = default;

    qint64 plus() const;
    qint64 minus() const;
    /// False when it only knows which files there are, and not what has changed in them.
    bool knowsLines() const;
    /// Too much to take in at once.
    bool isLarge() const;

    /// As a file manager lists them, so that the files of a folder stand together. Folders don't come first.
    static QList<Change> ordered(const QList<Change> &files);
    /// "origin/main" for "refs/remotes/origin/main".
    static QString branchName(const QString &ref);
};
