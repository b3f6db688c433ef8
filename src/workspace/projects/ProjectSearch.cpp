#include "workspace/projects/ProjectSearch.h"

#include "workspace/core/Core.h"
#include "workspace/projects/ProjectList.h"
#include "workspace/projects/ProjectOpening.h"

#include <QDir>

ProjectSearch::ProjectSearch(Core &core, ProjectList &list, ProjectOpening &opening)
    : m_core(core)
    , m_list(list)
    , m_opening(opening)
{
    connect(&list, &ProjectList::projectsChanged, this, &ProjectSearch::showResults);
    connect(&list, &ProjectList::namesChanged, this, &ProjectSearch::showResults);
}

int ProjectSearch::highlighted() const
{
    const QList<ProjectMatch> &matches = m_results.records();
    if (matches.isEmpty())
        return -1;
    const auto selected = std::ranges::find(matches, m_selection, &ProjectMatch::folder);
    return selected == matches.end() ? 0 : int(selected - matches.begin());
}

void ProjectSearch::find(const QString &query)
{
    m_query = query.trimmed();
    m_selection.clear();
    showResults();
}

void ProjectSearch::highlight(int row)
{
    m_selection = m_results.records().value(row).folder;
    emit highlightedChanged();
}

void ProjectSearch::move(int rows)
{
    if (const int count = m_results.rowCount(); count > 0)
        highlight((highlighted() + rows % count + count) % count);
}

void ProjectSearch::choose()
{
    const QUrl folder = m_results.records().value(highlighted()).folder;
    if (!folder.isEmpty() && folder != m_core.project.folder())
        m_opening.useKnownProject(folder);
}

static QString detailOf(const QString &path, const QString &name, bool isNameShared)
{
    const QFileInfo folder(path);
    if (name != folder.fileName())
        return folder.fileName();
    return isNameShared ? folder.dir().dirName() : QString();
}

void ProjectSearch::showResults()
{
    QHash<QString, int> uses;
    for (const QUrl &folder : m_list.projects())
        ++uses[m_list.projectName(folder)];

    QList<ProjectMatch> matches;
    for (const QUrl &folder : m_list.projects()) {
        const QString name = m_list.projectName(folder);
        const QString path = folder.toLocalFile();
        if (name.contains(m_query, Qt::CaseInsensitive) || path.contains(m_query, Qt::CaseInsensitive))
            matches.append({folder, name, detailOf(path, name, uses[name] > 1), folder == m_core.project.folder()});
    }
    m_results.show(matches);
    emit highlightedChanged();
}
