#pragma once

#include "engine/tools/NativeTools.h"
#include "workspace/tools/ToolCall.h"

class Relay;
struct Core;

/// The tools that the features offer to the model of a chat. Most ask the user something or act on the screen, so each
/// works only while that chat is what the user sees.
class TurnTools
{
public:
    TurnTools(Core &core, ToolPrompts &prompts);

    /// Gives one content item, such as NativeTools::textItem(). The model reads the sentence of a Problem.
    using Tool = std::function<Task<QJsonObject>(ToolCall call)>;
    /// Each feature that is made after this adds its own, under a name that NativeTools has a description for.
    void add(const QString &name, const Tool &tool) { m_tools[name] = tool; }

    /// The tools for the agent behind a relay. It outlives them.
    NativeTools::Table offeredTo(const Relay &relay);
    /// Whether the chat that a relay serves is being answered before the user's eyes.
    bool isOnScreen(const Relay &relay);

private:
    Task<QJsonObject> call(const Relay *relay, Tool tool, QJsonObject arguments);

    Core &m_core;
    ToolPrompts &m_prompts;
    QHash<QString, Tool> m_tools;
};
