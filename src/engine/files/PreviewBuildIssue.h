#pragma once

#include "base/Record.h"

#include <QString>

/// Where the build of a preview has failed.
struct PreviewBuildIssue
{
    /// Relative to the project.
    QString path;
    /// Counted from 1.
    int line = 1;
    /// Something that the file imports was not found.
    bool missingImport = false;

    bool operator==(const PreviewBuildIssue &) const = default;
};
BOOST_DESCRIBE_STRUCT(PreviewBuildIssue, (), (path, line, missingImport))
