#pragma once

#include "engine/backend/Account.h"
#include "engine/library/Conversation.h"
#include "engine/library/ProjectPermission.h"
#include "engine/library/ThreadInfo.h"
#include "engine/schedule/ScheduledTask.h"

/// What was written for a new chat of a project, and not sent.
struct NewDraft
{
    /// Empty without a project.
    QUrl folder = {};
    QString text = {};
    QList<Source> sources = {};

    static constexpr std::array required{"text"};
    bool operator==(const NewDraft &) const = default;
};
BOOST_DESCRIBE_STRUCT(NewDraft, (), (folder, text, sources))

/// All that the user has: what the library file holds. A copy costs next to nothing.
struct Library
{
    /// Every chat of every project, the newest first.
    QList<ThreadInfo> threads = {};
    QList<Conversation> conversations = {};
    QList<ScheduledTask> scheduled = {};
    std::optional<Account> account = {};
    /// The guest's account, which comes back when the user signs out.
    std::optional<Account> previousID = {};
    QList<QUrl> projectFolders = {};
    /// The names that the user gave them, by the folders' paths.
    QMap<QString, QString> projectNames = {};
    /// Gone from the sidebar; their files and chats are kept.
    QSet<QUrl> removedProjects = {};
    QUrl selectedProject = {};
    std::optional<bool> sidebarVisible = {};
    /// By the folders' paths.
    QMap<QString, ProjectPermission> projectPermissions = {};
    /// The chat on the screen.
    QUuid current = {};
    /// The first one of a folder counts.
    QList<NewDraft> newDrafts = {};
    /// What was written for conversations and not sent, by their ids. A new one has no id yet.
    QMap<QUuid, QString> conversationDrafts = {};

    static constexpr std::array required{"threads"};
    bool operator==(const Library &) const = default;
};
BOOST_DESCRIBE_STRUCT(Library, (),
    (threads, conversations, scheduled, account, previousID, projectFolders, projectNames, removedProjects,
        selectedProject, sidebarVisible, projectPermissions, current, newDrafts, conversationDrafts))
