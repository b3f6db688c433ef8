#pragma once

#include "base/Record.h"
#include "engine/tabs/OpenTab.h"

#include <QJsonObject>
#include <QList>
#include <QString>

#include <array>
#include <optional>

/// The tabs beside a chat that show its project, as they come back when the chat is opened again.
struct ProjectTabs
{
    /// What a tab shows.
    struct Place
    {
        enum Kind { files, changes, folder, document };

        Kind kind = files;
        /// Of a folder or a document, relative to the project.
        QString path = {};

        bool operator==(const Place &) const = default;

        /// {"files":{}} or {"folder":{"_0":"src"}}.
        QJsonObject toJson() const;
        static Place fromJson(const QJsonObject &json);

        /// Returns std::nullopt for a pane that shows no part of the project.
        static std::optional<Place> of(const TabPane &pane, const QString &root);

        /// Where the folder or document lies now. Returns std::nullopt when it has gone or may not be shown.
        std::optional<QString> find(const QString &root) const;
        /// Returns std::nullopt when it can't be shown any more.
        std::optional<TabPane> pane(const QString &root) const;
    };

    struct Entry
    {
        /// The oldest first. The last one is what the tab shows.
        QList<Place> history;
        QList<Place> forward;
        bool selected = false;

        bool operator==(const Entry &) const = default;

        /// The places that can still be shown, above a launcher. Returns std::nullopt when none is left to show.
        std::optional<PaneHistory> restore(const QString &root) const;
    };

    QList<Entry> local;
    /// The preview of the chat's site stood before the entry with this index.
    std::optional<int> previewSlot;
    /// The user has hidden the whole pane.
    bool hidden = false;

    bool operator==(const ProjectTabs &) const = default;

    /// Returns std::nullopt when there is nothing to keep.
    static std::optional<ProjectTabs> capture(const QList<OpenTab> &tabs, const QString &root, bool isHidden);
};
BOOST_DESCRIBE_ENUM(ProjectTabs::Place::Kind, files, changes, folder, document)
BOOST_DESCRIBE_STRUCT(ProjectTabs::Entry, (), (history, forward, selected))
BOOST_DESCRIBE_STRUCT(ProjectTabs, (), (local, previewSlot, hidden))
