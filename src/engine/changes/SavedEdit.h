#pragma once

#include "base/Record.h"

#include <QByteArray>
#include <QString>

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
};
BOOST_DESCRIBE_STRUCT(SavedEdit, (), (path, patch, digest))
