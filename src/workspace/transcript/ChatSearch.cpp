#include "workspace/transcript/ChatSearch.h"

#include "base/inBackground.h"
#include "workspace/chats/Chats.h"
#include "workspace/core/Core.h"
#include "workspace/projects/ProjectList.h"

using namespace Qt::StringLiterals;

ChatSearch::ChatSearch(Core &core, Chats &chats, ProjectList &projects)
    : m_core(core)
    , m_chats(chats)
    , m_projects(projects)
    , m_work(core.window)
{
    connect(&core.window, &WindowState::layersChanged, this, &ChatSearch::followSheet);
}

void ChatSearch::followSheet()
{
    if (m_core.window.searchOpen() == m_session.has_value())
        return;
    if (m_session) {
        m_work.stop(u"index"_s);
        m_work.stop(u"search"_s);
        m_session.reset();
        m_matches.show({});
        return;
    }
    m_session = Session{m_core.library.content().threads, {}};
    for (const ThreadInfo &chat : std::as_const(m_session->chats)) {
        if (!m_session->names.contains(chat.folder))
            m_session->names.insert(chat.folder, m_projects.projectName(chat.folder));
    }
    show(ChatIndex::all(m_session->chats, m_session->names));
    m_work.restart(u"index"_s, makeIndex());
}

Task<> ChatSearch::makeIndex()
{
    const ChatIndex index = co_await inBackground(&ChatIndex::of, m_session->chats, m_session->names);
    m_session->index = index;
    if (m_session->isSearching)
        m_work.restart(u"search"_s, search());
}

void ChatSearch::find(const QString &text)
{
    const QString query = text.trimmed();
    if (!m_session || std::exchange(m_session->query, query) == query)
        return;
    m_session->isSearching = true;
    m_session->opensWhenFound = false;
    m_work.stop(u"search"_s);
    if (query.isEmpty())
        show(ChatIndex::all(m_session->chats, m_session->names));
    else if (m_session->index)
        m_work.restart(u"search"_s, search());
}

Task<> ChatSearch::search()
{
    const QList<ChatMatch> matches = co_await inBackground(&ChatIndex::find, *m_session->index, m_session->query);
    show(matches);
}

void ChatSearch::show(const QList<ChatMatch> &matches)
{
    m_session->isSearching = false;
    m_matches.show(matches);
    m_selection = matches.isEmpty() ? -1 : 0;
    emit selected();
    if (std::exchange(m_session->opensWhenFound, false))
        open(m_selection);
}

void ChatSearch::moveSelection(int steps)
{
    const int count = m_matches.rowCount();
    if (count == 0)
        return;
    m_selection = (m_selection + steps + count) % count;
    emit selected();
}

void ChatSearch::openSelection()
{
    if (m_session && m_session->isSearching)
        m_session->opensWhenFound = true;
    else
        open(m_selection);
}

void ChatSearch::open(int index)
{
    if (index < 0 || index >= m_matches.rowCount())
        return;
    const ChatMatch match = m_matches.records()[index];
    m_core.window.setSearchOpen(false);
    m_chats.select(match.chat, true);
    emit opened(match.line);
}
