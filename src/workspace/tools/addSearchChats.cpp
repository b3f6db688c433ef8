#include "workspace/tools/ownTools.h"

#include "base/inBackground.h"
#include "engine/tools/chatMatches.h"
#include "workspace/core/LibraryState.h"
#include "workspace/tools/TurnTools.h"

using namespace Qt::StringLiterals;

static Task<QJsonObject> searchChats(const LibraryState *library, ToolCall call)
{
    const QString query = call.text(u"query");
    if (query.isEmpty())
        throw Problem(u"Enter search words."_s);
    const std::optional<QUrl> project = call.text(u"scope") == u"all" ? std::nullopt : std::optional(call.folder);
    const QString scope = project ? project->toLocalFile() : u"All local projects and general chats"_s;
    co_await call.askConsent(u"Share matching chat excerpts with the model"_s, scope + u'\n' + query);
    co_return NativeTools::textItem(co_await inBackground(&searchEarlierChats, library->content(), project, query));
}

void addSearchChats(TurnTools &tools, const LibraryState &library)
{
    tools.add(u"search_chats"_s, std::bind_front(&searchChats, &library));
}
