#include "workspace/turn/ActivitySteps.h"

#include "engine/agent/Agent.h"
#include "engine/files/ProjectTabs.h"
#include "workspace/approvals/Approvals.h"
#include "workspace/library/LibraryState.h"
#include "workspace/projects/CurrentProject.h"
#include "workspace/projects/ProjectGuard.h"
#include "workspace/tabs/RightPane.h"
#include "workspace/turn/Turn.h"
#include "workspace/window/WindowState.h"

using namespace Qt::StringLiterals;

ActivitySteps::ActivitySteps(LibraryState &library, WindowState &window, Approvals &approvals, CurrentProject &project,
    Turn &turn, RightPane &pane, ProjectGuard &guard)
    : m_window(window)
    , m_approvals(approvals)
    , m_project(project)
    , m_turn(turn)
    , m_pane(pane)
    , m_guard(guard)
{
    connect(&approvals, &Approvals::pendingChanged, this, &ActivitySteps::changed);
    connect(&turn, &Turn::statusChanged, this, &ActivitySteps::changed);
    // A command begins and ends with a change of its step.
    connect(&library, &LibraryState::chatChanged, this, &ActivitySteps::changed);
}

QStringList ActivitySteps::pendingStepIDs() const
{
    QStringList ids;
    for (const Approval &approval : m_approvals.pending()) {
        if (!approval.callID.isEmpty())
            ids.append(m_turn.writer.stepID(approval.callID));
    }
    return ids;
}

QVariantMap ActivitySteps::runningCommandStarts() const
{
    QVariantMap starts;
    if (const Agent *agent = m_turn.agent()) {
        for (const auto &[callID, start] : agent->activeCommands().asKeyValueRange())
            starts[m_turn.writer.stepID(callID)] = start;
    }
    return starts;
}

void ActivitySteps::openActivityFile(const QString &path)
{
    const bool isRelative = !path.isEmpty() && !path.startsWith(u'/') && !path.split(u'/').contains(u".."_s);
    if (m_project.folder().isEmpty() || !m_guard.verifyCurrentProject() || !isRelative)
        return;
    if (const auto file = ProjectTabs::Place{ProjectTabs::Place::document, path}.find(m_project.path()))
        m_pane.openDocument(*file);
    else
        m_window.notify(u"This file is unavailable in the current project."_s);
}
