#pragma once

#include "base/Task.h"

#include <QJsonObject>

class Automations;
class TurnTools;
struct Core;
struct ScheduledTask;
struct ToolCall;

/// Lets the model list and change the tasks of its project, each time with the user's consent.
class AutomationTool
{
public:
    AutomationTool(Core &core, TurnTools &tools, Automations &automations);

private:
    Task<QJsonObject> list(ToolCall call);
    Task<QJsonObject> change(ToolCall call);
    QList<ScheduledTask> tasksIn(const QUrl &folder) const;
    QString remove(const ScheduledTask &task);
    Task<QString> save(ScheduledTask task, std::function<void()> check);

    Core &m_core;
    Automations &m_automations;
};
