#include "workspace/tabs/TabList.h"

#include "workspace/sidechat/SideChatSession.h"

void TabList::select(WebTab *tab)
{
    if (contains(tab))
        setSelected(tab);
}

void TabList::insert(qsizetype index, WebTab *tab)
{
    tab->setParent(this);
    m_tabs.insert(std::clamp<qsizetype>(index, 0, m_tabs.size()), tab);
    emit changed();
}

void TabList::replace(WebTab *former, WebTab *successor)
{
    successor->setParent(this);
    m_tabs[m_tabs.indexOf(former)] = successor;
    if (former == m_selected)
        setSelected(successor);
    emit changed();
    if (successor->forwardPage() != former)
        discard(former);
}

void TabList::remove(WebTab *tab)
{
    const qsizetype index = m_tabs.indexOf(tab);
    m_tabs.removeAt(index);
    if (tab == m_selected)
        setSelected(contains(tab->opener()) ? tab->opener() : m_tabs.value(std::min(index, m_tabs.size() - 1)));
    emit changed();
    discard(tab);
}

void TabList::take(const QList<WebTab *> &tabs)
{
    m_tabs.removeIf([&](const WebTab *tab) { return tabs.contains(tab); });
    if (!contains(m_selected))
        setSelected(m_tabs.value(0));
    emit changed();
}

void TabList::discard(WebTab *tab)
{
    tab->page()->stop();
    tab->sideChat()->stop();
    tab->deleteLater();
}

void TabList::setSelected(WebTab *tab)
{
    if (std::exchange(m_selected, tab) != tab)
        emit selectionChanged();
}
