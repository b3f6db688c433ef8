#pragma once

#include "workspace/tabs/WebTab.h"

#include <algorithm>

/// The tabs in the order of the strip, and which is selected. It owns them, also while they are taken out.
class TabList : public QObject
{
    Q_OBJECT

public:
    const QList<WebTab *> &all() const { return m_tabs; }
    bool contains(const WebTab *tab) const { return m_tabs.contains(tab); }

    /// Null when none fits.
    template <class Test>
    WebTab *first(Test fits) const
    {
        const auto found = std::ranges::find_if(m_tabs, [&](const WebTab *tab) { return std::invoke(fits, tab); });
        return found == m_tabs.end() ? nullptr : *found;
    }

    /// Null when there is none.
    WebTab *selected() const { return m_selected; }
    /// Does nothing for a tab that is not in the list.
    void select(WebTab *tab);

    /// An index beyond the end appends.
    void insert(qsizetype index, WebTab *tab);
    void append(WebTab *tab) { insert(m_tabs.size(), tab); }
    /// The successor takes the index and the selection. The former tab is let go, unless the successor has retained it.
    void replace(WebTab *former, WebTab *successor);
    /// Lets a tab go. Its selection passes to its opener, else to its neighbour.
    void remove(WebTab *tab);

    /// Takes tabs out and keeps them alive, for `insert()` or `discard()`. Their selection passes to the first tab.
    void take(const QList<WebTab *> &tabs);
    /// Ends a tab that is not in the list. Later, because tabs are often closed from inside their own signals.
    static void discard(WebTab *tab);

signals:
    void changed();
    void selectionChanged();

private:
    void setSelected(WebTab *tab);

    QList<WebTab *> m_tabs;
    WebTab *m_selected = nullptr;
};
