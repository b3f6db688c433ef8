#include "workspace/projects/ProjectList.h"

#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"

#include <QDir>

using namespace Qt::StringLiterals;

ProjectList::ProjectList(Core &core, Chats &chats) : m_core(core), m_chats(chats)
{
    connect(&core.library, &LibraryState::changed, this, &ProjectList::readLibrary);
    connect(&core.project, &CurrentProject::folderChanged, this, &ProjectList::addCurrent);
    connect(&core.project, &CurrentProject::folderChanged, this, &ProjectList::currentNameChanged);
    connect(this, &ProjectList::namesChanged, this, &ProjectList::currentNameChanged);
}

void ProjectList::readLibrary()
{
    const Library &library = m_core.library.content();
    QSet<QUrl> seen = library.removedProjects;
    m_stored.clear();
    const auto take = [&](const QUrl &folder) {
        if (!seen.contains(folder)) {
            seen.insert(folder);
            m_stored.append(folder);
        }
    };
    for (const ThreadInfo &chat : library.threads)
        take(chat.folder);
    for (const QUrl &folder : library.projectFolders)
        take(folder);
    addCurrent();
    if (std::exchange(m_announcedNames, library.projectNames) != library.projectNames)
        emit namesChanged();
}

void ProjectList::addCurrent()
{
    QList<QUrl> projects = m_stored;
    const QUrl current = m_core.project.folder();
    if (!current.isEmpty() && !projects.contains(current) &&
        !m_core.library.content().removedProjects.contains(current))
        projects.append(current);
    if (std::exchange(m_projects, projects) != projects)
        emit projectsChanged();
}

static QString folderName(const QUrl &folder)
{
    return folder.isEmpty() ? QString() : QDir(folder.toLocalFile()).dirName();
}

QString ProjectList::projectName(const QUrl &folder) const
{
    return m_core.library.content().projectNames.value(folder.toLocalFile(), folderName(folder));
}

QString ProjectList::currentName() const
{
    return projectName(m_core.project.folder());
}

void ProjectList::startProjectRename(const QUrl &folder)
{
    m_core.window.alerts()->askToRename(folder, projectName(folder));
}

void ProjectList::renameProject(const QUrl &folder, const QString &name)
{
    const QString trimmed = name.trimmed();
    if (trimmed.isEmpty())
        return;
    QMap<QString, QString> &names = m_core.library.change().projectNames;
    if (trimmed == folderName(folder))
        names.remove(folder.toLocalFile());
    else
        names[folder.toLocalFile()] = trimmed;
    m_core.library.saveSoon();
}

void ProjectList::removeSidebarProject(const QUrl &folder)
{
    m_core.library.change().removedProjects.insert(folder);
    m_chats.expandProject(folder);
    if (!m_core.library.currentChat() && m_core.project.folder() == folder)
        m_chats.select({}, false);
    m_core.library.saveSoon();
    m_core.window.notify(u"Removed from sidebar. Files and chats kept."_s);
}

void ProjectList::restoreSidebarProject(const QUrl &folder)
{
    m_core.library.change().removedProjects.remove(folder);
    m_chats.expandProject(folder);
    m_core.library.saveSoon();
}
