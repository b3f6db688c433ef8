#include "workspace/transcript/ActivitySteps.h"

#include "engine/agent/Agent.h"
#include "engine/tabs/ProjectTabs.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

using namespace Qt::StringLiterals;

ActivitySteps::ActivitySteps(Core &core, RightPane &pane) : m_core(core), m_pane(pane)
{
    connect(&core.approvals, &ApprovalState::pendingChanged, this, &ActivitySteps::changed);
    connect(&core.turn, &Turn::statusChanged, this, &ActivitySteps::changed);
    // A command begins and ends with a change of its step.
    connect(&core.library, &LibraryState::chatChanged, this, &ActivitySteps::changed);
}

QStringList ActivitySteps::pendingStepIDs() const
{
    QStringList ids;
    for (const Approval &approval : m_core.approvals.pending()) {
        if (!approval.callID.isEmpty())
            ids.append(m_core.turn.writer.stepID(approval.callID));
    }
    return ids;
}

QVariantMap ActivitySteps::runningCommandStarts() const
{
    QVariantMap starts;
    if (const Agent *agent = m_core.turn.agent()) {
        for (const auto &[callID, start] : agent->activeCommands().asKeyValueRange())
            starts[m_core.turn.writer.stepID(callID)] = start;
    }
    return starts;
}

void ActivitySteps::openActivityFile(const QString &path)
{
    const bool isRelative = !path.isEmpty() && !path.startsWith(u'/') && !path.split(u'/').contains(u".."_s);
    if (m_core.project.folder().isEmpty() || !m_core.guard.verifyCurrentProject() || !isRelative)
        return;
    if (const auto file = ProjectTabs::Place{ProjectTabs::Place::document, path}.find(m_core.project.path()))
        m_pane.openDocument(*file);
    else
        m_core.window.notify(u"This file is unavailable in the current project."_s);
}
