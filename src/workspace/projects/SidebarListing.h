#pragma once

#include "base/Record.h"
#include "workspace/chats/ShownChats.h"

/// One row of the sidebar's list.
struct SidebarRow
{
    enum class Kind { pinnedHeading, projectsHeading, project, chat };

    /// The chat's. Other rows have one that stays the same too.
    QUuid id;
    Kind kind = Kind::chat;
    QString title = {};
    QUrl folder = {};
    bool pinned = false;

    // Of a project.
    bool hasChats = false;
    bool collapsed = false;
    /// Where it lies, if another project in the list has the same name.
    QString path = {};

    bool operator==(const SidebarRow &) const = default;
};
const char *textOf(SidebarRow::Kind kind);
BOOST_DESCRIBE_STRUCT(SidebarRow, (), (id, kind, title, folder, pinned, hasChats, collapsed, path))

/// All that decides what the sidebar lists.
struct SidebarListing
{
    struct Project
    {
        QUrl folder;
        QString name;

        bool operator==(const Project &) const = default;
    };

    /// Those of other projects are left out.
    QList<ChatRow> chats;
    QList<Project> projects;
    QList<QUrl> collapsed;
    bool alphabetical = false;

    bool operator==(const SidebarListing &) const = default;

    /// The pinned chats under their heading, then each project with its other chats.
    QList<SidebarRow> rows() const;
};
