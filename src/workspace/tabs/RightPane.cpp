#include "workspace/tabs/RightPane.h"

#include "workspace/core/Core.h"

RightPane::RightPane(Core &core, SideChats &sideChats)
    : m_core(core)
    , m_sideChats(sideChats)
    , m_rows(m_tabs, core.project)
    , m_launcher(core.window)
{
    connect(&m_tabs, &TabList::selectionChanged, this, &RightPane::noteSelection);
    connect(&core.project, &CurrentProject::folderChanged, this, &RightPane::rootChanged);
    connect(&core.project, &CurrentProject::accessChanged, this, &RightPane::rootChanged);
    connect(this, &RightPane::rootChanged, this, [this] { m_launcher.setRoot(root()); });
    connect(&core.library, &LibraryState::changed, this, &RightPane::inspectorVisibleChanged);
    keepTabsWithChats();
}

bool RightPane::isFolderUsable() const
{
    return !m_core.project.needsReconnect() && !m_core.project.folderCheckPending();
}

QString RightPane::root() const
{
    return isFolderUsable() ? m_core.project.path() : QString();
}

WebTab *RightPane::makeTab(const QString &site, WebTab *opener)
{
    auto *made = new WebTab(m_core, m_sideChats, site, opener, &m_tabs);
    connect(made, &WebTab::launcherWanted, this, [this, made] { showLauncher(made); });
    emit tabMade(made);
    return made;
}

void RightPane::appendLauncher(WebTab *opener)
{
    WebTab *launcher = makeTab({}, opener);
    m_tabs.append(launcher);
    m_tabs.select(launcher);
}

void RightPane::noteSelection()
{
    m_changesOpen = false;
    m_launcher.setTab(tab());
    emit tabChanged();
}

void RightPane::openBrowser(const QUrl &url, WebTab *opener)
{
    restoreProjectTabs();
    if (!url.isEmpty()) {
        WebTab *linked = makeTab({}, opener);
        linked->page()->go(url.toString(QUrl::FullyEncoded));
        m_tabs.append(linked);
        m_tabs.select(linked);
    } else if (!tab()) {
        appendLauncher(opener);
    }
    show();
}

void RightPane::newTab(WebTab *opener)
{
    restoreProjectTabs();
    appendLauncher(opener);
    show();
}

void RightPane::openInNewTab(TabPane::Kind kind, const QString &path, WebTab *opener)
{
    restoreProjectTabs();
    WebTab *opened = makeTab({}, opener);
    opened->visit(kind, path);
    m_tabs.append(opened);
    m_tabs.select(opened);
    show();
}

void RightPane::showInLauncher(TabPane::Kind kind)
{
    openBrowser();
    if (tab()->kind() == TabPane::start)
        tab()->visit(kind);
    else
        openInNewTab(kind, {}, nullptr);
}

void RightPane::openDocument(const QString &file)
{
    m_changesOpen = false;
    restoreProjectTabs();
    const TabPane document{TabPane::document, file};
    if (WebTab *open = m_tabs.first([&](const WebTab *tab) { return tab->pane() == document; }))
        bringUp(open);
    else
        openInNewTab(document.kind, document.path, tab());
}

void RightPane::requestAddress()
{
    openBrowser();
    if (tab()->kind() == TabPane::page || tab()->kind() == TabPane::start)
        emit addressFocusRequested();
    else
        newTab();
}

void RightPane::cycleTab(int offset)
{
    const QList<WebTab *> &all = m_tabs.all();
    if (tab())
        m_tabs.select(all[(all.indexOf(tab()) + offset + all.size()) % all.size()]);
}

void RightPane::closeTab(WebTab *closed)
{
    if (!m_tabs.contains(closed))
        return;
    m_tabs.remove(closed);
    emit tabClosed(closed);
    if (m_tabs.all().isEmpty())
        dismissRightPane();
}

void RightPane::closeOtherTabs(WebTab *kept)
{
    m_tabs.select(kept);
    for (const QList<WebTab *> open = m_tabs.all(); WebTab * other : open) {
        if (other != kept)
            closeTab(other);
    }
}

void RightPane::showLauncher(WebTab *page)
{
    if (!page || page != tab() || page->kind() != TabPane::page)
        return;
    WebTab *launcher = makeTab({}, page->opener());
    launcher->retainPage(page);
    m_tabs.replace(page, launcher);
}

void RightPane::toggleRightPane()
{
    // Behind the page of the automations it is out of sight, so nobody wants it gone.
    if (isShown() && !m_core.window.showingAutomations())
        return dismissRightPane();
    // A folder that can be used again brings its tabs back.
    if (!m_core.guard.resolveSavedProject() || restoreProjectTabs())
        openBrowser();
    else
        emit openedEmpty();
}

void RightPane::show()
{
    m_core.window.showAutomations(false);
    appear();
}

void RightPane::appear()
{
    m_hiddenPanes.remove(m_core.library.content().current);
    m_isShown = true;
}

void RightPane::bringUp(WebTab *tab)
{
    m_tabs.select(tab);
    show();
}

void RightPane::hide()
{
    if (!isShown())
        return;
    m_changesOpen = false;
    m_isShown = false;
    m_core.composer.requestFocus();
}

void RightPane::dismissRightPane()
{
    if (const QUuid chat = m_core.library.content().current; isShown() && !chat.isNull())
        m_hiddenPanes.insert(chat);
    hide();
}

std::optional<TurnContext::Shown> RightPane::shownFile() const
{
    if (tab() && tab()->kind() == TabPane::document)
        return TurnContext::Shown{tab()->path()};
    if (tab() && !tab()->site().isEmpty())
        return TurnContext::Shown{tab()->pageFile(), true};
    return {};
}

bool RightPane::isDismissed() const
{
    return m_hiddenPanes.contains(m_core.library.content().current);
}
