#include "workspace/tools/ownTools.h"

#include "engine/tools/DocumentRequest.h"
#include "workspace/tools/TurnTools.h"

using namespace Qt::StringLiterals;

static Task<QJsonObject> fetchDocument(Http *http, ToolCall call)
{
    const QUrl url = call.url({u"https"_s});
    const qsizetype offset = std::max<qint64>(call.arguments.value(u"offset").toInteger(), 0);
    // Encoded, so that no invisible character and no letter that looks like another can mislead.
    co_await call.askConsent(u"Fetch document directly from your computer"_s, QString::fromLatin1(url.toEncoded()));
    co_return NativeTools::textItem(co_await DocumentRequest::fetch(http, url, offset));
}

void addWebFetch(TurnTools &tools, Http &http)
{
    tools.add(u"web_fetch"_s, std::bind_front(&fetchDocument, &http));
}
