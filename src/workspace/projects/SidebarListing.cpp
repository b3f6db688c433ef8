#include "workspace/projects/SidebarListing.h"

#include "base/NaturalOrder.h"
#include "platform/Paths.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

const char *textOf(SidebarRow::Kind kind)
{
    static constexpr std::array names{"pinnedHeading", "projectsHeading", "project", "chat"};
    return names[size_t(kind)];
}

static QUuid rowIdOf(const QString &name)
{
    return QUuid::createUuidV5(QUuid(), name);
}

static SidebarRow headingRow(SidebarRow::Kind kind, const QString &title)
{
    return {.id = rowIdOf(title), .kind = kind, .title = title};
}

// The name of a project that is called like its folder already says how the path ends.
static QString tellingPath(const SidebarListing::Project &project)
{
    const QFileInfo folder(project.folder.toLocalFile());
    return Paths::abbreviated(folder.fileName() == project.name ? folder.path() : folder.filePath());
}

QList<SidebarRow> SidebarListing::rows() const
{
    using Chats = QList<const ChatRow *>;
    QHash<QUrl, Chats> groups;
    QHash<QString, int> namesakes;
    // A chat without a project is listed when it is pinned.
    groups.insert(QUrl(), {});
    for (const Project &project : projects) {
        groups.insert(project.folder, {});
        ++namesakes[project.name.toLower()];
    }
    Chats pinned;
    for (const ChatRow &chat : chats) {
        if (const auto group = groups.find(chat.folder); group != groups.end())
            (chat.pinned ? pinned : *group).append(&chat);
    }

    QList<SidebarRow> rows;
    rows.reserve(chats.size() + projects.size() + 2);
    const auto list = [&](Chats group) {
        if (alphabetical)
            std::ranges::stable_sort(group, comesBefore, &ChatRow::title);
        for (const ChatRow *chat : std::as_const(group))
            rows.append({.id = chat->id, .title = chat->title, .folder = chat->folder, .pinned = chat->pinned});
    };
    if (!pinned.isEmpty())
        rows.append(headingRow(SidebarRow::Kind::pinnedHeading, u"Pinned"_s));
    list(pinned);
    rows.append(headingRow(SidebarRow::Kind::projectsHeading, u"Projects"_s));
    for (const Project &project : projects) {
        const Chats group = groups.value(project.folder);
        const bool isCollapsed = collapsed.contains(project.folder);
        rows.append({.id = rowIdOf(project.folder.toString()),
            .kind = SidebarRow::Kind::project,
            .title = project.name,
            .folder = project.folder,
            .hasChats = !group.isEmpty(),
            .collapsed = isCollapsed,
            .path = namesakes[project.name.toLower()] > 1 ? tellingPath(project) : QString()});
        if (!isCollapsed)
            list(group);
    }
    return rows;
}
