#include "workspace/attachments/ChatSources.h"

#include "engine/attachments/linksIn.h"
#include "engine/turn/ReplySegment.h"
#include "workspace/attachments/SourceReview.h"
#include "workspace/core/Core.h"
#include "workspace/tabs/RightPane.h"

#include <limits>
#include <set>

using namespace std::chrono_literals;

static constexpr qsizetype firstCount = 3;

ChatSources::ChatSources(Core &core, RightPane &pane, SourceReview &review)
    : m_core(core)
    , m_pane(pane)
    , m_review(review)
{
    connect(&core.composer, &Composer::attachmentsChanged, this, &ChatSources::update);
    connect(&core.composer, &Composer::pendingImportsChanged, this, &ChatSources::update);
    connect(&core.library, &LibraryState::changed, this, &ChatSources::update);

    // A reply that streams changes its chat many times a second.
    m_nextUpdate.setSingleShot(true);
    m_nextUpdate.callOnTimeout(this, &ChatSources::update);
    connect(&core.library, &LibraryState::chatChanged, this, [this](const QUuid &chat) {
        if (m_watcherCount > 0 && chat == m_core.library.content().current && !m_nextUpdate.isActive())
            m_nextUpdate.start(300ms);
    });
}

void ChatSources::watch(QObject *view)
{
    ++m_watcherCount;
    connect(view, &QObject::destroyed, this, [this] { --m_watcherCount; });
    update();
}

void ChatSources::update()
{
    if (m_watcherCount == 0)
        return;
    const QSet<QUuid> &pending = m_core.composer.pendingImports();
    const QList<Source> found = sources(m_core.composer.attachments().size() + firstCount);
    m_first = found.mid(0, firstCount);
    m_firstRows.show(SourceRow::of(m_first, pending));
    const bool hasReady =
        std::ranges::any_of(found, [&](const Source &source) { return !pending.contains(source.id); });
    if (std::exchange(m_hasReady, hasReady) != hasReady)
        emit hasReadyChanged();
}

// Looks at no further line once it has enough.
QList<Source> ChatSources::sources(qsizetype enough)
{
    QList<Source> found;
    std::set<Source::Key> keys;
    const auto add = [&](const Source &source) {
        if (keys.insert(source.key()).second)
            found.append(source);
    };
    std::ranges::for_each(m_core.composer.attachments(), add);

    const ThreadInfo *chat = m_core.library.currentChat();
    m_links.resize(chat ? chat->lines.size() : 0);
    for (qsizetype index = m_links.size() - 1; index >= 0 && found.size() < enough; --index) {
        const Line &line = chat->lines[index];
        std::ranges::for_each(line.sources, add);
        for (const QString &link : linksOf(line, index))
            add({.id = line.id, .name = link});
    }
    return found;
}

// A line that has not changed shares its text with the copy, so comparing them costs next to nothing.
const QStringList &ChatSources::linksOf(const Line &line, qsizetype index)
{
    LineLinks &kept = m_links[index];
    if (kept.text != line.text || kept.steps != line.steps)
        kept = {line.text, line.steps, linksIn(messageText(line))};
    return kept.links;
}

QList<Source> ChatSources::readySources()
{
    QList<Source> ready = sources(std::numeric_limits<qsizetype>::max());
    ready.removeIf([this](const Source &source) { return m_core.composer.pendingImports().contains(source.id); });
    return ready;
}

void ChatSources::openFirst(int index)
{
    if (index >= 0 && index < m_first.size())
        open(m_first[index], readySources());
}

void ChatSources::open(const Source &source, QList<Source> among)
{
    if (const std::optional<QUrl> address = source.address()) {
        m_pane.openBrowser(*address);
        return;
    }
    among.removeIf([](const Source &other) { return other.address().has_value(); });
    m_review.open(source, among);
}
