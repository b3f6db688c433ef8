#include "workspace/attachments/SourceSearch.h"

#include "base/Folding.h"
#include "workspace/attachments/ChatSources.h"

void SourceSearch::begin()
{
    m_items = m_sources.readySources();
    m_selection = -1;
    find({});
    m_isOpen = true;
    emit isOpenChanged();
}

void SourceSearch::end()
{
    m_isOpen = false;
    emit isOpenChanged();
    m_items.clear();
    find({});
    if (const std::optional<Source> link = std::exchange(m_chosenLink, std::nullopt))
        m_sources.open(*link, {});
}

void SourceSearch::find(const QString &query)
{
    const QString needle = query.trimmed();
    const Source former = m_matches.value(m_selection);
    m_matches = m_items;
    m_matches.removeIf([&](const Source &source) {
        return !needle.isEmpty() && !Folding::find(needle, source.name) && !Folding::find(needle, source.text);
    });
    m_matchRows.overwrite(SourceRow::of(m_matches));
    select(m_matches.isEmpty() ? -1 : std::max(int(m_matches.indexOf(former)), 0));
}

void SourceSearch::moveSelection(int steps)
{
    if (const int count = int(m_matches.size()))
        select(((m_selection + steps) % count + count) % count);
}

void SourceSearch::select(int index)
{
    m_selection = index;
    emit selected();
}

void SourceSearch::open(int index)
{
    if (index < 0 || index >= m_matches.size())
        return;
    select(index);
    if (m_matches[index].address()) {
        m_chosenLink = m_matches[index];
        emit linkChosen();
    } else {
        m_sources.open(m_matches[index], m_items);
    }
}
