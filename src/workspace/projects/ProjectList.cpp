#include "workspace/projects/ProjectList.h"

#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"

#include <QDir>

using namespace Qt::StringLiterals;

ProjectList::ProjectList(Core &core, Chats &chats) : m_core(core), m_chats(chats)
{
    connect(&core.library, &LibraryState::chatsChanged, this, &ProjectList::readChats);
    connect(&core.library, &LibraryState::changed, this, &ProjectList::update);
    connect(&core.project, &CurrentProject::folderChanged, this, &ProjectList::update);
    connect(&core.project, &CurrentProject::folderChanged, this, &ProjectList::currentNameChanged);
    connect(this, &ProjectList::namesChanged, this, &ProjectList::currentNameChanged);
}

void ProjectList::readChats()
{
    QSet<QUrl> seen;
    m_withChats.clear();
    for (const ThreadInfo &chat : m_core.library.content().threads) {
        if (!seen.contains(chat.folder)) {
            seen.insert(chat.folder);
            m_withChats.append(chat.folder);
        }
    }
}

void ProjectList::update()
{
    const Library &library = m_core.library.content();
    QSet<QUrl> skipped = library.removedProjects;
    QList<QUrl> projects;
    for (const QUrl &folder : m_withChats + library.projectFolders + QList{m_core.project.folder()}) {
        if (!folder.isEmpty() && !skipped.contains(folder))
            projects.append(folder);
        skipped.insert(folder);
    }
    if (std::exchange(m_projects, projects) != projects)
        emit projectsChanged();
    if (std::exchange(m_announcedNames, library.projectNames) != library.projectNames)
        emit namesChanged();
}

// A view gives it one line, and a folder can be named with a line break.
static QString folderName(const QUrl &folder)
{
    return folder.isEmpty() ? QString() : QDir(folder.toLocalFile()).dirName().simplified();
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
    const QString label = name.simplified();
    if (label.isEmpty())
        return;
    QMap<QString, QString> &names = m_core.library.changeOutsideChats().projectNames;
    if (label == folderName(folder))
        names.remove(folder.toLocalFile());
    else
        names[folder.toLocalFile()] = label;
    m_core.library.saveSoon();
}

void ProjectList::removeSidebarProject(const QUrl &folder)
{
    m_core.library.changeOutsideChats().removedProjects.insert(folder);
    m_chats.expandProject(folder);
    if (!m_core.library.currentChat() && m_core.project.folder() == folder)
        m_chats.select({}, false);
    m_core.library.saveSoon();
    m_core.window.notify(u"Removed from sidebar. Files and chats kept."_s);
}

void ProjectList::restoreSidebarProject(const QUrl &folder)
{
    m_core.library.changeOutsideChats().removedProjects.remove(folder);
    m_chats.expandProject(folder);
    m_core.library.saveSoon();
}
