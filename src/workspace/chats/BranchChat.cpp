#include "workspace/chats/Chats.h"

#include "workspace/core/Core.h"

using namespace Qt::StringLiterals;

void Chats::branch(const QUuid &id)
{
    const ThreadInfo *source = m_core.library.currentChat();
    if (!source || m_core.turn.isRunning())
        return;
    const auto line = std::ranges::find(source->lines, id, &Line::id);
    if (line == source->lines.end())
        return;

    const ThreadInfo branch{.folder = source->folder,
        .lines = {source->lines.begin(), line->user ? line : line + 1},
        .name = u"Branch · "_s + source->title(),
        .pendingDraft = line->user ? QString(line->text) : QString(),
        .pendingSources = line->user && !line->previousProject ? line->sources : QList<Source>(),
        .sitePath = source->sitePath,
        .previewPage = source->previewPage};
    m_core.library.change().threads.prepend(branch);
    m_core.library.saveSoon();
    select(branch.id);
}
