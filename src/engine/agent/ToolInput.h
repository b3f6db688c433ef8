#pragma once

#include <QString>

/// What a tool call works on, as far as the transcript shows it. What the call does not name is empty.
struct ToolInput
{
    /// As the model wrote it: relative or absolute, inside the project or not.
    QString path;
    /// The search pattern, the command, or the question with its answers; at most 500 characters.
    QString activity;

    bool operator==(const ToolInput &) const = default;
};
