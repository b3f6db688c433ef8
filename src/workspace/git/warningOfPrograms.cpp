#include "workspace/git/warningOfPrograms.h"

#include "engine/git/GitRepository.h"
#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

static QString projectAround(const QString &folder, const QStringList &projects)
{
    const auto outer =
        std::ranges::find_if(projects, [&](const QString &project) { return folder.startsWith(project + u'/'); });
    return outer == projects.end() ? QString() : outer->section(u'/', -1);
}

static Task<QString> warningFor(GitRepository repository, QString project)
{
    if (project.isEmpty())
        co_return QString();
    const bool namesPrograms = co_await repository.namesPrograms();
    if (!namesPrograms)
        co_return QString();
    co_return u"The agent of “%1” may have written the hooks or filters that run when you commit or switch."_s.arg(
        project);
}

Task<QString> warningOfPrograms(const Core &core, const GitRepository &repository)
{
    const QStringList projects = core.library.content().projectPermissions.keys();
    return warningFor(repository, projectAround(repository.folder(), projects));
}
