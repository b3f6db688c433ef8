#pragma once

#include "engine/library/ThreadInfo.h"

#include <chrono>

/// Notes in a chat why its turn has failed. A request that got no answer at all is given back, so that the user can
/// send it again: then the empty reply has gone, and the failure stands at the request.
std::optional<Line> noteFailure(ThreadInfo &chat, const QString &sentence);

/// How long the model service wants to be left alone after an answer with this status. It says so in seconds, or in
/// words that count as a minute.
std::optional<std::chrono::seconds> pauseAfter(int status, const std::optional<QString> &retryAfter);
