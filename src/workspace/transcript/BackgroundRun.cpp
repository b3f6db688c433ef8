#include "workspace/transcript/BackgroundRun.h"

#include "workspace/core/Core.h"
#include "workspace/projects/ProjectList.h"

using namespace Qt::StringLiterals;

BackgroundRun::BackgroundRun(Core &core, ProjectList &projects) : m_core(core), m_projects(projects)
{
    connect(&core.turn, &Turn::statusChanged, this, &BackgroundRun::changed);
    connect(&core.approvals, &ApprovalState::pendingChanged, this, &BackgroundRun::changed);
    connect(&core.library, &LibraryState::changed, this, &BackgroundRun::changed);
    connect(&core.library, &LibraryState::chatChanged, this, &BackgroundRun::changed);
}

QString BackgroundRun::title() const
{
    const ThreadInfo *chat = m_core.turn.workingChat();
    return chat ? chat->title() : QString();
}

QUrl BackgroundRun::folder() const
{
    const ThreadInfo *chat = m_core.turn.workingChat();
    return chat ? chat->folder : QUrl();
}

QString BackgroundRun::projectName() const
{
    return m_projects.projectName(folder());
}

QString BackgroundRun::path() const
{
    return folder().toLocalFile();
}

QString BackgroundRun::request() const
{
    if (m_core.approvals.pending().isEmpty())
        return {};
    const QString kind = m_core.approvals.pending().first().kind;
    return kind == u"execute"_s ? u"Review command"_s : kind == u"edit"_s ? u"Review edit"_s : u"Needs approval"_s;
}
