#pragma once

#include "base/Task.h"

#include <QString>

#include <functional>

/// Turns what is said into the microphone into text.
class Speech
{
public:
    /// Gets all words so far, never an empty text. It may end the task.
    using Listener = std::function<void(const QString &words)>;

    virtual ~Speech() = default;

    /// Returns when the user has stopped speaking: the last words were the final ones. The microphone is open for as
    /// long as the task runs.
    virtual Task<> listen(Listener heard) = 0;
};
