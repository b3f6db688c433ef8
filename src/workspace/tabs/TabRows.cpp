/*
 * Turns the open tabs into the rows of the strip. A change of the list, the selection, the project
 * folder, a pane or a page title leads to the same full rebuild in update(), which gives the new
 * rows to the model and then emits updated(), so that selectedIndex is read against rows already
 * in place.
 */
#include "workspace/tabs/TabRows.h"

#include "workspace/core/CurrentProject.h"

using namespace Qt::StringLiterals;

static QString iconOfKind(TabPane::Kind kind)
{
    switch (kind) {
    case TabPane::start:
        return u"search01"_s;
    case TabPane::files:
    case TabPane::directory:
        return u"folder01"_s;
    case TabPane::changes:
        return u"gitCompare"_s;
    case TabPane::document:
        return u"file01"_s;
    case TabPane::sideChat:
        return u"bubbleChatAdd"_s;
    case TabPane::page:
        break;
    }
    return u"globe02"_s;
}

TabRows::TabRows(const TabList &tabs, const CurrentProject &project) : m_tabs(tabs), m_project(project)
{
    connect(&tabs, &TabList::changed, this, &TabRows::update);
    connect(&tabs, &TabList::selectionChanged, this, &TabRows::update);
    connect(&project, &CurrentProject::folderChanged, this, &TabRows::update);
}

void TabRows::update()
{
    QList<TabRow> rows;
    for (WebTab *tab : m_tabs.all()) {
        // Each rebuild meets the same tabs again. Without the unique connection, one new title
        // would set off several rebuilds.
        connect(tab, &WebTab::paneChanged, this, &TabRows::update, Qt::UniqueConnection);
        connect(tab->page(), &TabPage::titleChanged, this, &TabRows::update, Qt::UniqueConnection);
        rows.append(rowOf(tab));
    }
    m_rows.rearrange(rows);
    emit updated();
}

TabRow TabRows::rowOf(WebTab *tab) const
{
    const QString icon = iconOfKind(tab->kind());
    if (tab->kind() == TabPane::page)
        return {tab->id(), tab, tab->page()->title(), tab->page()->title(), icon};
    const QString label = tab->pane().label();
    const QString detail = tab->pane().projectLabel(m_project.path());
    // Two tabs that are both labelled main.cpp both get their detail as caption, while a label
    // that occurs once stays short.
    const auto hasSameLabel = [&](const WebTab *other) { return other != tab && other->pane().label() == label; };
    return {tab->id(), tab, m_tabs.first(hasSameLabel) ? detail : label, detail, icon};
}
