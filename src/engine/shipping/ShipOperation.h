#pragma once

#include "engine/shipping/PushDestination.h"

#include <functional>

/// What a request would do to the project as it is now, for the user to confirm.
struct ShipOperation
{
    /// The name of the action, which is also the answer that confirms it.
    QString label;
    QString detail;
    /// What is committed or published, below the project or the site.
    QStringList files = {};
    /// Git runs the hooks and filters that the repository names.
    bool runsHooks = false;
    /// Gives the sentence for the chat. It refuses when anything has changed that the user was shown.
    std::function<Task<QString>()> perform;

    /// Changes nothing. Throws a Problem when the request can't be carried out.
    static Task<std::variant<ShipOperation, DestinationQuestion>> prepare(ShipRequest request, QString folder);
};
