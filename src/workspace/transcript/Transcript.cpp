#include "workspace/transcript/Transcript.h"

#include "base/Timing.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"

using namespace std::chrono_literals;
using namespace Qt::StringLiterals;

Transcript::Transcript(Core &core, ToolPrompts &prompts, RightPane &pane, Chats &chats, ProjectList &projects)
    : m_steps(core, pane)
    , m_rows(core, chats, m_steps, prompts, projects)
    , m_search(core, chats, projects)
    , m_backgroundRun(core, projects)
    , m_work(core.window)
{
    connect(&chats, &Chats::opened, this, [this] { m_searchTarget = QUuid(); });
    connect(&m_search, &ChatSearch::opened, this, &Transcript::reveal);
}

void Transcript::reveal(const QUuid &line)
{
    m_searchTarget = line;
    m_work.restart(u"light"_s, clearSearchTarget());
    emit revealed();
}

Task<> Transcript::clearSearchTarget()
{
    co_await delay(1400ms);
    m_searchTarget = QUuid();
}
