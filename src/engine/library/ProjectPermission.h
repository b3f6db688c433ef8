#pragma once

#include "base/Date.h"
#include "base/Record.h"

#include <QMap>
#include <QSet>
#include <QString>
#include <QUuid>

#include <array>
#include <optional>

/// Which folder a project is, whatever its name, and what the user allows there.
struct ProjectPermission
{
    /// The path at which the folder was found.
    QByteArray bookmark;
    quint64 fileNumber = 0;
    /// When the folder was made: a new folder can get the inode number of a deleted one.
    Date created;
    /// Edits are approved without a question.
    bool automatic = false;
    /// So are commands.
    std::optional<bool> shellAllowed = {};
    /// For each chat the SHA-256 of the commands that need no further question.
    QMap<QUuid, QSet<QByteArray>> commandsByChat = {};

    static constexpr std::array required{"bookmark", "fileNumber", "created", "automatic"};
    static constexpr std::string_view storedName(std::string_view field)
    {
        return field == "shellAllowed" ? "routineChecks" : field;
    }
    bool operator==(const ProjectPermission &) const = default;

    /// Returns std::nullopt when there is no folder at the path, or one that could not be recognised later.
    static std::optional<ProjectPermission> of(const QString &folder);
    /// Whether the folder at this path is the one that was remembered.
    bool matches(const QString &folder) const;
};
BOOST_DESCRIBE_STRUCT(ProjectPermission, (), (bookmark, fileNumber, created, automatic, shellAllowed, commandsByChat))
