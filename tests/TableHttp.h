#pragma once

#include "base/Problem.h"
#include "base/Timing.h"
#include "platform/Http.h"

/// Answers from a table after some time, at least one round of the event loop, as a network would. What is not in it
/// cannot be reached.
class TableHttp final : public Http
{
public:
    /// By the path of the address.
    QHash<QString, HttpReply> answers;
    QList<HttpRequest> requests;
    std::chrono::milliseconds time{0};

    Task<HttpReply> send(HttpRequest request) override
    {
        requests.append(request);
        co_await delay(time);
        if (!answers.contains(request.url.path()))
            throw Problem(request.url.host() + " did not answer.");
        co_return answers[request.url.path()];
    }
};
