#pragma once

#include "base/Task.h"
#include "engine/changes/FileSummary.h"

/// Finds out what has changed in a project: from git inside a work tree, else from what the agent has saved.
///
/// This runs after each edit of the agent, outside the sandbox and without a click. Dropping a task ends its git.
namespace GitChanges {
struct Inspection
{
    QString folder;
    /// Absolute paths. They and the edits count only outside a work tree.
    QStringList preview = {};
    QList<SavedEdit> edits = {};
    /// Also finds the refs to compare against, uses `base`, and gives the files in order.
    bool review = false;
    /// A full ref name, or empty for HEAD. With std::nullopt a branch "main" is looked for.
    std::optional<QString> base = {};
};

/// Throws nothing: see FileSummary::failure.
Task<FileSummary> inspect(Inspection inspection);

/// Has git note which files are unchanged. After a copy of the project each inspection reads them all, which can't be
/// noted then. Disturbs no other git. Throws nothing.
Task<> refreshIndex(QString folder);

/// What shows one change, or a sentence in its place.
struct Details
{
    /// At most 1,500 lines, and then one that says so.
    QString text;
    /// The file is there, and the user may see it.
    bool canOpen = false;
};

/// Throws git's error.
Task<Details> details(Change change, QString folder);
}
