#include "engine/relay/RequestHead.h"

#include <QStringList>

#include <algorithm>
#include <array>

using namespace Qt::StringLiterals;

namespace {
struct RouteRules
{
    Route route;
    Sender sender;
    QStringView firstLine;
};
}

static constexpr qsizetype largestRequest = 15'999'999, largestOfCommand = 999'999;

static constexpr std::array routes{
    RouteRules{Route::model, Sender::agent, u"POST /v1/chat/completions HTTP/1.1"},
    RouteRules{Route::tools, Sender::agent, u"POST /mcp HTTP/1.1"},
    RouteRules{Route::preview, Sender::command, u"POST /preview HTTP/1.1"},
    RouteRules{Route::ship, Sender::command, u"POST /ship HTTP/1.1"},
};

static qint64 contentLength(const QStringList &lines)
{
    const QString name = u"Content-Length:"_s;
    for (const QString &line : lines) {
        if (line.startsWith(name, Qt::CaseInsensitive))
            return line.sliced(name.size()).toLongLong();
    }
    return 0;
}

std::optional<RequestHead> RequestHead::read(const QByteArray &head, Sender sender, const QString &key)
{
    const QStringList lines = QString::fromUtf8(head).split(u"\r\n"_s);
    const auto rules = std::ranges::find(routes, lines.first(), &RouteRules::firstLine);
    if (rules == routes.end() || rules->sender != sender ||
        !lines.contains("Authorization: Bearer " + key, Qt::CaseInsensitive))
        return std::nullopt;
    const qint64 bodySize = contentLength(lines);
    if (bodySize < 1 || head.size() + bodySize > (sender == Sender::agent ? largestRequest : largestOfCommand))
        return std::nullopt;
    return RequestHead{rules->route, bodySize};
}
