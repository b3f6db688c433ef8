#include "workspace/transcript/ActivitySteps.h"

#include "engine/agent/Agent.h"
#include "engine/agent/ToolStep.h"
#include "engine/tabs/ProjectTabs.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

using namespace Qt::StringLiterals;

QStringList ActivitySteps::pendingStepIDs() const
{
    QStringList ids;
    for (const Approval &approval : m_core.approvals.pending()) {
        if (!approval.callID.isEmpty())
            ids.append(m_core.turn.writer.stepID(approval.callID));
    }
    return ids;
}

QStringList ActivitySteps::runningCommandIDs() const
{
    QStringList ids;
    if (const Agent *agent = m_core.turn.agent()) {
        for (const QString &callID : agent->activeCommands())
            ids.append(m_core.turn.writer.stepID(callID));
    }
    return ids;
}

void ActivitySteps::openActivityFile(const QString &path)
{
    if (m_core.project.folder().isEmpty() || !m_core.guard.verifyCurrentProject() || !ToolStep::isInProject(path))
        return;
    if (const auto file = ProjectTabs::Place{ProjectTabs::Place::document, path}.find(m_core.project.path()))
        m_pane.openDocument(*file);
    else
        m_core.window.warn(u"This file is unavailable in the current project."_s);
}
