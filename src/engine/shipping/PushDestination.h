#pragma once

#include "engine/git/GitRepository.h"
#include "engine/shipping/ShipRequest.h"

#include <variant>

/// What the user must say before a push has a destination.
struct DestinationQuestion
{
    enum class Field { remote, branch };

    Field field = Field::remote;
    QString prompt;
    QStringList options;
    /// As it was made.
    ShipRequest request;

    /// The request with the answer in it. Throws a Problem for an answer that names no such thing.
    ShipRequest answering(const QString &answer) const;
};

struct PushDestination
{
    QString remote;
    QString branch;

    /// Follows the request, then git's settings. Where those give no clear answer, it asks and does not guess.
    static Task<std::variant<PushDestination, DestinationQuestion>> resolve(
        ShipRequest request, GitRepository repository, GitSnapshot snapshot);

    bool operator==(const PushDestination &) const = default;
};
