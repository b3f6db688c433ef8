#pragma once

#include <QByteArray>

#include <optional>

/// The route of a request to the relay.
enum class Route {
    /// An answer of the model.
    model,
    /// A message to the tool server.
    tools,
    /// The messages that the tool server sends unasked. It has none.
    toolNews,
    /// A look at the project's pages, or an action in the shared window.
    preview,
    ship,
};

/// Who asks the relay: the agent itself, or a command that it runs.
enum class Sender { agent, command };

/// The request line and the headers of an HTTP request.
struct RequestHead
{
    /// As far as we look for its end.
    static constexpr qsizetype mostBytes = 73'727;

    Route route;
    qsizetype bodySize;

    /// Reads a head with its empty line. Returns std::nullopt when the request is to be refused, because it lacks the
    /// key or a body, is too large or wants something that is unknown or not for this sender.
    static std::optional<RequestHead> read(const QByteArray &head, Sender sender, const QString &key);
};
