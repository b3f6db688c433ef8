#include "workspace/projects/SidebarRows.h"

#include "platform/Paths.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"
#include "workspace/projects/ProjectList.h"

using namespace Qt::StringLiterals;

SidebarRows::SidebarRows(Core &core, Chats &chats, ProjectList &projects)
    : m_core(core)
    , m_chats(chats)
    , m_projects(projects)
{
    // The chats and the projects were connected earlier, so they are up to date when the library's signals arrive here.
    connect(&core.library, &LibraryState::changed, this, [this] {
        update();
        const QUuid current = m_chats.shown()->currentID();
        if (std::exchange(m_currentChat, current) != current)
            emit currentChatChanged();
    });
    connect(&core.library, &LibraryState::chatChanged, this, [this] {
        if (m_listing.chats != m_chats.shown()->chatRows())
            update();
    });
    connect(&core.project, &CurrentProject::folderChanged, this, &SidebarRows::update);
    connect(&core.preferences, &Preferences::listOptionsChanged, this, &SidebarRows::update);
    connect(&chats, &Chats::collapsedProjectsChanged, this, &SidebarRows::update);
    m_rows.show(m_listing.rows());
    update();
}

QList<QUrl> SidebarRows::visibleProjects() const
{
    const QUrl current = m_core.project.folder();
    const bool isFiltered = m_core.preferences.currentProjectOnly() && m_projects.projects().contains(current);
    return isFiltered ? QList{current} : m_projects.projects();
}

static QList<QUuid> pinnedOf(const QList<ChatRow> &chats)
{
    QList<QUuid> pinned;
    for (const ChatRow &chat : chats) {
        if (chat.pinned)
            pinned.append(chat.id);
    }
    return pinned;
}

void SidebarRows::update()
{
    SidebarListing listing{.chats = m_chats.shown()->chatRows(),
        .projects = {},
        .collapsed = m_chats.collapsedProjects(),
        .alphabetical = m_core.preferences.alphabeticalChats()};
    for (const QUrl &folder : visibleProjects())
        listing.projects.append({folder, m_projects.projectName(folder)});
    if (listing == m_listing)
        return;

    const bool hasSameChats = m_listing.chats.size() == listing.chats.size();
    emit aboutToChange(hasSameChats && (m_listing.collapsed != listing.collapsed ||
                                           pinnedOf(m_listing.chats) != pinnedOf(listing.chats)));
    m_listing = listing;
    m_rows.rearrange(listing.rows());
}

int SidebarRows::rowOf(const QUuid &chat) const
{
    const QList<SidebarRow> &rows = m_rows.records();
    const auto row = std::ranges::find(rows, chat, &SidebarRow::id);
    return row == rows.end() ? -1 : int(row - rows.begin());
}

void SidebarRows::toggleProject(const QUrl &folder)
{
    if (m_chats.collapsedProjects().contains(folder))
        m_chats.expandProject(folder);
    else
        m_chats.setCollapsedProjects(m_chats.collapsedProjects() + QList{folder});
}

void SidebarRows::collapseAll()
{
    m_chats.setCollapsedProjects(visibleProjects());
}

void SidebarRows::expandAll()
{
    m_chats.setCollapsedProjects({});
}

QVariantList SidebarRows::removedProjects() const
{
    QList<QUrl> folders = m_core.library.content().removedProjects.values();
    std::ranges::sort(folders, std::less(), &QUrl::toLocalFile);
    QVariantList choices;
    for (const QUrl &folder : std::as_const(folders)) {
        const QString title = m_projects.projectName(folder) + u" · "_s + Paths::abbreviated(folder.toLocalFile());
        choices.append(QVariantMap{{u"folder"_s, folder}, {u"title"_s, title}});
    }
    return choices;
}

void SidebarRows::restore(const QUrl &folder)
{
    m_projects.restoreSidebarProject(folder);
    m_core.preferences.setCurrentProjectOnly(false);
}
