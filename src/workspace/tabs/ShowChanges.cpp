#include "workspace/tabs/RightPane.h"

#include "workspace/core/Core.h"

WebTab *RightPane::openChangesTab()
{
    m_changesOpen = false;
    restoreProjectTabs();
    if (WebTab *open = m_tabs.first([](const WebTab *tab) { return tab->kind() == TabPane::changes; })) {
        m_tabs.select(open);
        show();
        open->reloadContent();
    } else {
        openInNewTab(TabPane::changes, {}, tab());
    }
    return tab();
}

void RightPane::showChanges(const QString &path)
{
    if (m_core.project.hasFolder() && m_core.guard.verifyCurrentProject())
        openChangesTab()->review()->reveal(path);
}

void RightPane::toggleChanges()
{
    // Behind the page of the automations the list is out of sight.
    const bool wasInSight = !m_core.window.showingAutomations();
    m_core.window.showAutomations(false);
    if (isShown()) {
        m_changesOpen = !(wasInSight && changesOpen());
    } else {
        m_inspector = !(wasInSight && inspectorVisible());
        m_showEmptyInspector = m_inspector && !m_core.library.currentChat();
        emit inspectorVisibleChanged();
    }
    m_core.project.touchFiles();
}

bool RightPane::inspectorVisible() const
{
    return m_inspector && (m_showEmptyInspector || m_core.library.currentChat());
}

void RightPane::closeEmptyInspector()
{
    m_showEmptyInspector = false;
    emit inspectorVisibleChanged();
}
