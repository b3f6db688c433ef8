#pragma once

#include "base/Record.h"

#include <QStringList>

#include <optional>

/// What the user or the agent wants done with the project's repository or site. Only parse() makes one, so a text that
/// is empty here was not given.
struct ShipRequest
{
    enum class Action { initialize, connect, commit, push, deploy };
    enum class Target { preview, production };

    Action action = Action::initialize;
    QString message = {};
    /// Of the remote to connect.
    QString url = {};
    /// The changed files to commit, below the project. Without any, all of them.
    QStringList paths = {};
    QString remote = {};
    QString branch = {};
    /// The push makes the branch.
    bool create = false;
    std::optional<Target> target = {};
    /// At Vercel. Without them the project's link file counts.
    QString team = {};
    QString project = {};

    /// Reads a JSON object with the names of the fields. Throws a Problem that says what is wrong with it.
    static ShipRequest parse(const QByteArray &json);
    /// What a message such as "push to main" asks for; std::nullopt for every message that is meant for the agent.
    static std::optional<ShipRequest> direct(const QString &message);

    static bool validBranch(const QString &name);
    static bool validPath(const QString &path);
    /// Why a commit refuses the paths that the agent has named.
    static const QString pathRefusal;

    bool operator==(const ShipRequest &) const = default;
};
BOOST_DESCRIBE_ENUM(ShipRequest::Action, initialize, connect, commit, push, deploy)
BOOST_DESCRIBE_ENUM(ShipRequest::Target, preview, production)
