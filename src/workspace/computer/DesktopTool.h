#pragma once

#include "base/Task.h"
#include "workspace/computer/StrayClicks.h"

#include <QJsonObject>

class ComputerPermissions;
class TurnTools;
struct Core;
struct DesktopAction;
struct ToolCall;

/// The tool with which the model lists, launches, sees and works other programs, each step with the user's consent.
class DesktopTool
{
public:
    DesktopTool(Core &core, TurnTools &tools, ComputerPermissions &permissions);

private:
    Task<QJsonObject> desktop(ToolCall call);
    Task<QJsonObject> screenshot(ToolCall call, int pid);
    Task<> send(ToolCall call, DesktopAction action, int pid);
    /// Gives the test whether what the user has just allowed is still wanted.
    std::function<bool()> gateFor(const ToolCall &call) const;

    Core &m_core;
    StrayClicks m_strayClicks;
};
