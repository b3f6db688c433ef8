#include "workspace/sidechat/ConversationRows.h"

#include "base/inBackground.h"
#include "workspace/core/Core.h"

#include <QStringMatcher>

static QList<ConversationRow> rowsHolding(const QString &query, const QList<Conversation> &conversations)
{
    const QStringMatcher matcher(query, Qt::CaseInsensitive);
    const auto holdsQuery = [&](const Line &line) { return matcher.indexIn(QString(line.text)) >= 0; };
    QList<ConversationRow> rows;
    for (const Conversation &conversation : conversations) {
        if (query.isEmpty() || std::ranges::any_of(conversation.lines, holdsQuery))
            rows.append({conversation.id, conversation.title().simplified()});
    }
    return rows;
}

ConversationRows::ConversationRows(Core &core) : m_core(core), m_work(core.window)
{
    connect(&core.library, &LibraryState::changed, this, &ConversationRows::followLibrary);
    connect(&core.window, &WindowState::modeChanged, this, [this] {
        find({});
        followLibrary();
    });
}

void ConversationRows::openSearch()
{
    m_core.window.setSidebar(true);
    m_chatSearch = true;
    emit searchOpened();
}

void ConversationRows::closeSearch()
{
    m_chatSearch = false;
    find({});
}

void ConversationRows::find(const QString &query)
{
    if (std::exchange(m_query, query) != query)
        update();
}

void ConversationRows::followLibrary()
{
    const bool isShown = m_core.window.mode() == WindowState::Mode::chat;
    const QList<Conversation> saved = isShown ? m_core.library.content().conversations : QList<Conversation>();
    // A list that has changed shares its data with no copy of before.
    if (saved.isSharedWith(m_listed))
        return;
    m_listed = saved;
    m_hasAny = !saved.isEmpty();
    update();
}

void ConversationRows::update()
{
    m_work.stop();
    if (m_query.isEmpty())
        m_results.rearrange(rowsHolding({}, m_listed));
    else
        m_work.start(search());
}

Task<> ConversationRows::search()
{
    const QList<ConversationRow> found = co_await inBackground(&rowsHolding, m_query, m_listed);
    m_results.rearrange(found);
}
