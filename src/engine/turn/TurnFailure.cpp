#include "engine/turn/TurnFailure.h"

#include <algorithm>

using namespace std::chrono_literals;

std::optional<Line> noteFailure(ThreadInfo &chat, const QString &sentence)
{
    Line reply = chat.lines.last();
    const bool isEmpty =
        !reply.user && QString(reply.text).trimmed().isEmpty() && reply.actions.isEmpty() && reply.savedFiles.isEmpty();
    const bool isUnanswered = isEmpty && chat.lines.size() > 1 && chat.lines[chat.lines.size() - 2].user;
    if (isUnanswered) {
        chat.lines.removeLast();
        chat.lines.last().modelRequests = reply.modelRequests;
    }
    chat.lines.last().failure = sentence;
    return isUnanswered ? std::optional(chat.lines.last()) : std::nullopt;
}

std::optional<std::chrono::seconds> pauseAfter(int status, const std::optional<QString> &retryAfter)
{
    if (status != 503 || !retryAfter)
        return {};
    bool isNumber = false;
    const qint64 seconds = retryAfter->toLongLong(&isNumber);
    if (!isNumber)
        return 60s;
    return seconds < 1 ? std::nullopt
                       : std::optional(std::min<std::chrono::seconds>(std::chrono::seconds(seconds), 24h));
}
