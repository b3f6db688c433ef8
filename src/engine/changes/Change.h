#pragma once

#include "engine/changes/SavedEdit.h"

/// A changed file of a project.
struct Change
{
    /// How the text that shows the change is read.
    enum class Kind {
        /// A unified diff of the file.
        tracked,
        /// The lines of a new file, each after a "+".
        added,
        /// The text of a file outside version control, as it is.
        preview,
    };

    /// The path relative to the project. No two changes of a summary have the same.
    QString id;
    /// The same as the disk has it, which need not be UTF-8.
    QByteArray bytes = id.toUtf8();
    int plus = 0;
    int minus = 0;
    Kind kind = Kind::tracked;
    /// False when `plus` and `minus` say nothing: for a preview file, and for one that is no text.
    bool counted = true;
    /// What it is known from, in a project without git.
    std::optional<SavedEdit> edit = {};
    QByteArray baseCommit = "HEAD";

    bool operator==(const Change &) const = default;
};
