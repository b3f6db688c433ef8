#pragma once

#include "base/Record.h"

#include <QByteArray>
#include <QString>

#include <optional>

/// A file change that the agent has made, kept for projects without git.
struct SavedEdit
{
    /// Relative to the project.
    QString path;
    /// From the first hunk on, without a file header.
    QString patch;
    /// SHA-256 of the whole file as the change left it.
    QByteArray digest;

    bool operator==(const SavedEdit &) const = default;

    /// Returns std::nullopt for what is never kept: large changes, and files that may hold secrets.
    static std::optional<SavedEdit> of(const QString &path, const QString &patch, const QString &content);
    /// Whether the file still is as the change left it.
    bool matches(const QString &content) const;
};
BOOST_DESCRIBE_STRUCT(SavedEdit, (), (path, patch, digest))
