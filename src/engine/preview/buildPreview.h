#pragma once

#include "base/Task.h"
#include "engine/preview/PreviewBuildIssue.h"

/// How a build of a project's React preview has ended.
struct PreviewBuild
{
    static constexpr int done = 0;
    /// The `dist` folder holds changes that the build would overwrite.
    static constexpr int refused = 2;

    /// What `brindlark-preview` ended with.
    int status = done;
    /// Where a failed build found its first error, if it says so.
    std::optional<PreviewBuildIssue> issue;
};

/// Runs `brindlark-preview` in the project, in the same sandbox as the agent. Returns std::nullopt when it can't be
/// started. Dropping the task ends the build.
///
/// Only for chats whose agent is sandboxed as well: with full access it builds with the project's own tools.
Task<std::optional<PreviewBuild>> buildPreview(QString folder);
