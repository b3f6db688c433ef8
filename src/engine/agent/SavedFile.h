#pragma once

#include <QString>

/// A file of the project that the agent has changed, as it was found on disk.
struct SavedFile
{
    /// Relative to the project.
    QString path;
    /// The approved change from its first hunk.
    QString patch = {};
    /// The whole text, as the change left it. This and the change are empty when the text is not just what was
    /// approved.
    QString content = {};

    bool operator==(const SavedFile &) const = default;
};
