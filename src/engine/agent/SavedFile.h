#pragma once

#include <QString>

/// A file of the project that the agent has changed, as it was found on disk.
struct SavedFile
{
    /// Relative to the project.
    QString path;
    /// The approved change from its first hunk, beginning with "@@ ". Empty when what lies on disk is not what was
    /// approved to the last byte.
    QString patch;
    /// The whole new text, when there is a patch.
    QString content;

    bool operator==(const SavedFile &) const = default;
};
