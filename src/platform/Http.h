#pragma once

#include "base/Problem.h"
#include "base/Task.h"

#include <QByteArray>
#include <QHash>
#include <QUrl>

#include <chrono>
#include <functional>

struct HttpReply
{
    int status = 0;
    /// Names are in lower case.
    QHash<QByteArray, QByteArray> headers;
    QByteArray body;
};

struct HttpRequest
{
    QUrl url;
    QByteArray method = "GET";
    QList<std::pair<QByteArray, QByteArray>> headers = {};
    QByteArray body = {};
    /// The timeout for the whole exchange, from the first byte sent to the last one read.
    std::chrono::milliseconds limit = std::chrono::seconds(60);
    /// A longer answer is cut off there, with an HttpReplyTooLong.
    qint64 mostBytes = 32'000'000;
    /// Sees status and headers before the body is read. On false they are the whole reply.
    std::function<bool(const HttpReply &head)> wantsBody = {};
    /// For a body too large for memory: gets it piece by piece, in place of HttpReply::body. The next piece waits for
    /// its task, and `limit` is the timeout for each piece.
    std::function<Task<>(QByteArray piece)> receiver = {};
};

class HttpReplyTooLong : public Problem
{
public:
    using Problem::Problem;
};

/// An HTTP client. A test hands over one that answers from a table.
class Http
{
public:
    virtual ~Http() = default;

    /// Gives the answer whatever its status, and throws a Problem when there is none. A redirect is an answer like any
    /// other: following it would hand the account's token to a host that nobody chose.
    virtual Task<HttpReply> send(HttpRequest request) = 0;
};
