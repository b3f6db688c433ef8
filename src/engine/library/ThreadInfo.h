#pragma once

#include "engine/changes/SavedEdit.h"
#include "engine/library/Line.h"
#include "engine/tabs/ProjectTabs.h"

#include <QUrl>

/// One chat of a project.
struct ThreadInfo
{
    QUuid id = QUuid::createUuid();
    QUrl folder = {};
    /// The oldest first.
    QList<Line> lines = {};
    bool pinned = false;
    /// The title that the user gave it.
    QString name = {};

    // What the composer held when the user left the chat.
    QString pendingDraft = {};
    QList<Source> pendingSources = {};

    /// The page that the preview begins with, relative to the folder.
    QString sitePath = {};
    /// The page of the site that was shown last.
    QString previewPage = {};
    std::optional<ProjectTabs> projectTabs = {};
    /// The newest first, at most one for a file.
    QList<SavedEdit> savedEdits = {};

    static constexpr std::array required{"id", "folder", "lines", "pinned"};
    bool operator==(const ThreadInfo &) const = default;

    /// What the user knows the chat by: its name, else how its first request begins.
    QString title() const;
    /// The same for the title line, which has more room: the first request's first line.
    QString conversationTitle() const;
    /// What the user wrote last. Empty when they have written nothing.
    QString lastRequest() const;

    /// The edit replaces what was known about the file. Without one, nothing is known any more.
    void rememberEdit(const std::optional<SavedEdit> &edit, const QString &path);
};
BOOST_DESCRIBE_STRUCT(ThreadInfo, (),
    (id, folder, lines, pinned, name, pendingDraft, pendingSources, sitePath, previewPage, projectTabs, savedEdits))
