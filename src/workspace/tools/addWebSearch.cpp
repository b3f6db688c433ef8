#include "workspace/tools/ownTools.h"

#include "base/Problem.h"
#include "engine/tools/WebSearch.h"
#include "workspace/tools/TurnTools.h"

using namespace Qt::StringLiterals;

static Task<QJsonObject> searchWeb(WebSearch *search, ToolCall call)
{
    const QStringList wanted = call.texts(u"queries").value_or(QStringList());
    const auto isShort = [](const QString &query) { return !query.isEmpty() && query.toUtf8().size() <= 400; };
    if (wanted.isEmpty() || wanted.size() > 3 || !std::ranges::all_of(wanted, isShort))
        throw Problem(u"Expected 1–3 short queries."_s);
    // Before the card, so that it shows exactly what is sent.
    const QStringList queries = WebSearch::cleaned(wanted);
    if (queries.isEmpty())
        throw Problem(u"No public search terms left."_s);
    co_await call.askConsent(u"Search the web"_s, queries.join(u'\n'));
    co_return NativeTools::textItem(co_await search->results(queries, call.token));
}

void addWebSearch(TurnTools &tools, WebSearch &search)
{
    tools.add(u"web_search"_s, std::bind_front(&searchWeb, &search));
}
