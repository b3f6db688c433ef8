#pragma once

#include "base/Record.h"

#include <QString>

#include <optional>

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

    /// Finds the first error in what the build printed, if it lies in a source of the project.
    static std::optional<PreviewBuildIssue> find(const QString &output, const QString &root);
    /// "Unresolved import in src/App.tsx at line 3".
    QString message() const;
};
BOOST_DESCRIBE_STRUCT(PreviewBuildIssue, (), (path, line, missingImport))
