#pragma once

#include "workspace/schedule/Automations.h"
#include "workspace/schedule/AutomationTool.h"
#include "workspace/schedule/Scheduler.h"

/// The tasks that run by themselves at set times.
class Schedule : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(Automations *automations READ automations CONSTANT)

public:
    Schedule(Core &core, TurnTools &tools, Chats &chats, TurnLaunch &launch)
        : m_automations(core, chats)
        , m_scheduler(core, launch)
        , m_tool(core, tools, m_automations)
    {
    }

    Automations *automations() { return &m_automations; }
    Scheduler *scheduler() { return &m_scheduler; }

private:
    Automations m_automations;
    Scheduler m_scheduler;
    AutomationTool m_tool;
};
