#include "workspace/projects/NewProject.h"

#include "base/inBackground.h"
#include "platform/Paths.h"
#include "workspace/core/Core.h"
#include "workspace/projects/FolderChoice.h"
#include "workspace/projects/ProjectList.h"
#include "workspace/projects/ProjectOpening.h"

#include <QFileInfo>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

NewProject::NewProject(Core &core, ProjectList &list, ProjectOpening &opening, FolderChoice &choice)
    : m_core(core)
    , m_list(list)
    , m_opening(opening)
    , m_choice(choice)
    , m_work(core.window)
{
    connect(&core.project, &CurrentProject::pickingChanged, this, &NewProject::changed);
    connect(&core.window, &WindowState::layersChanged, this, &NewProject::followSheet);
}

bool NewProject::isReady() const
{
    return hasDirectory() && !m_core.project.picking() && !m_isOpening;
}

void NewProject::choose()
{
    if (m_isShown && !m_core.project.picking() && !m_isOpening)
        m_work.restart(u"folder"_s, chooseFolder());
}

Task<> NewProject::chooseFolder()
{
    m_failure = QString();
    const QString project = m_core.project.path();
    const QString besideProject = project.isEmpty() ? QString() : QFileInfo(project).path();
    const FileQuestion question{
        .message = u"Choose the codebase for this project."_s,
        .button = u"Add folder"_s,
        .start = hasDirectory() ? directory().toLocalFile() : besideProject,
    };
    const QUrl chosen = co_await m_choice.presentProjectFolder(question);
    if (chosen.isEmpty())
        co_return;
    const QString realPath = co_await inBackground(&Paths::canonical, chosen.toLocalFile());
    if (const QString typed = name().trimmed(); typed.isEmpty() || typed == m_suggestedName) {
        m_suggestedName = m_list.projectName(QUrl::fromLocalFile(realPath));
        m_name = m_suggestedName;
    }
    m_directory = chosen;
}

void NewProject::create()
{
    if (m_isShown && isReady())
        m_work.start(openProject());
}

Task<> NewProject::openProject()
{
    m_isOpening = true;
    const auto end = qScopeGuard([this] { m_isOpening = false; });
    m_core.window.setError({});
    const ProjectOpening::Outcome outcome = co_await m_opening.useProject(directory(), name());
    if (outcome == ProjectOpening::Outcome::refused)
        m_failure = m_core.window.error();
    else if (outcome == ProjectOpening::Outcome::opened)
        m_core.window.setCreatingProject(false);
}

void NewProject::followSheet()
{
    if (m_isShown == m_core.window.creatingProject())
        return;
    m_isShown = !m_isShown;
    m_work.stop();
    // The fields keep their text while the sheet fades out.
    if (!m_isShown)
        return;
    m_suggestedName.clear();
    m_name = QString();
    m_directory = QUrl();
    m_failure = QString();
}
