#pragma once

#include <QString>

/// What the coding agent is told before the first request of a chat.
namespace ProjectContext {
/// Who it is and how it works, around the instructions of the current prompt set.
QString agentPrompt(const QString &instructions);

/// What the project is made of, and how far the agent may go in it.
QString guidance(const QString &folder, bool fullAccess);
/// How its commands run here, as far as that would surprise it. Begins with a line break.
QString commandGuidance(bool fullAccess);

/// "package.json, index.html, react": what can be seen from the project's top folder alone.
QString stack(const QString &folder);
}
