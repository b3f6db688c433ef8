#pragma once

#include <QString>

#include <optional>

/// The change of one file as the agent shows it, from its first hunk. The agent takes the indentation off that all
/// lines have in common, and the line ends of CR LF.
namespace EditPatch {
enum class State { before, after };

/// The patch with the lines as they stand in the file, which is in the state before or after the change. The lines that
/// are only in the other state get the same indentation. Returns std::nullopt when the patch doesn't fit the text.
std::optional<QString> withLinesOf(const QString &text, State state, const QString &patch);
}
