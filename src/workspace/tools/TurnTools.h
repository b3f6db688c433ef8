#pragma once

#include "engine/tools/NativeTools.h"

#include <QUuid>

class Relay;
struct Core;

/// The tools that the features offer to the model of a chat. Most ask the user something or act on the screen, so each
/// works only while that chat is what the user sees.
class TurnTools
{
public:
    explicit TurnTools(Core &core);

    /// Each feature that is made after this adds its own.
    NativeTools::Table tools;

    /// The tools for the agent behind a relay. It outlives them.
    NativeTools::Table offeredTo(const Relay &relay);
    /// Whether the chat that a relay serves is being answered before the user's eyes.
    bool isOnScreen(const Relay &relay);

private:
    Task<QJsonObject> call(const Relay *relay, NativeTools::Tool tool, QJsonObject arguments);

    Core &m_core;
};
