#pragma once

#include <QStringList>

/// Which names promise a secret. The lists differ on purpose: the less harm a wrong guess does, the longer the list.
///
/// helpers/sandbox/names.cpp and resources/tools/brindlark-git have the first one again, because they link nothing of
/// ours.
namespace SecretNames {
/// What the agent can't open, so no edit of it can have been approved. Takes a file's name.
bool isKeptFromAgent(const QString &name);
/// The same as patterns for the agent's own read tool.
QStringList agentPatterns();

/// What the agent changes only after a question, even where edits are approved. Takes a path below the project.
bool needsApproval(const QString &path);
/// The same as a regular expression, which ignores case, for the agent itself.
extern const QString approvalPattern;

/// What neither the file views nor the agent's context show. Takes one part of a path.
bool isHidden(const QString &name);
}
