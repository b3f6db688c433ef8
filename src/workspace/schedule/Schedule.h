#pragma once

#include "workspace/schedule/AutomationList.h"
#include "workspace/schedule/Automations.h"
#include "workspace/schedule/AutomationTool.h"
#include "workspace/schedule/ScheduleEditorState.h"
#include "workspace/schedule/Scheduler.h"

/// The tasks that run by themselves at set times.
class Schedule : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(Automations *automations READ automations CONSTANT)
    Q_PROPERTY(AutomationList *list READ list CONSTANT)
    Q_PROPERTY(ScheduleEditorState *editor READ editor CONSTANT)

public:
    Schedule(Core &core, TurnTools &tools, Git &git, Chats &chats, ProjectList &projects, TurnLaunch &launch)
        : m_automations(core, chats)
        , m_scheduler(core, git, launch)
        , m_tool(core, tools, m_automations)
        , m_list(core)
        , m_editor(core, projects, m_automations, m_list)
    {
        connect(&m_scheduler, &Scheduler::ticked, &m_list, &AutomationList::readLibrary);
    }

    Automations *automations() { return &m_automations; }
    Scheduler *scheduler() { return &m_scheduler; }
    AutomationList *list() { return &m_list; }
    ScheduleEditorState *editor() { return &m_editor; }

private:
    Automations m_automations;
    Scheduler m_scheduler;
    AutomationTool m_tool;
    AutomationList m_list;
    ScheduleEditorState m_editor;
};
