#pragma once

#include "engine/library/Line.h"

/// What a step of a reply is called in the transcript.
namespace ToolStep {
enum class Group { read, edit, command, plan, other };
BOOST_DESCRIBE_ENUM(Group, read, edit, command, plan, other)

/// The agent's name for the tool, which is how a step is first titled.
QString toolName(const Line::Step &step);
Group group(const Line::Step &step);
/// The file that was read or changed. Empty for other tools.
QString filePath(const Line::Step &step);
/// False for a path that leads out of the project.
bool isInProject(const QString &path);
/// Empty unless the tool is one of those that we offer to the agent.
QString ownToolCaption(const Line::Step &step, bool isRunning);
/// Without the file, which is shown beside it.
QString caption(const Line::Step &step, bool isRunning);
}
