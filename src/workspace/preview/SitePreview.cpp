#include "workspace/preview/SitePreview.h"

#include "workspace/core/Core.h"
#include "workspace/tabs/ChatSite.h"

SitePreview::SitePreview(Core &core, RightPane &pane) : m_core(core), m_pane(pane), m_work(core.window)
{
    connect(&core.library, &LibraryState::changed, this, &SitePreview::hasSiteChanged);
    connect(&core.library, &LibraryState::chatChanged, this, &SitePreview::hasSiteChanged);
    connect(&core.ending, &TurnEnding::answered, this, &SitePreview::previewAnswer);
    connect(&pane, &RightPane::tabMade, this, &SitePreview::follow);
    connect(&pane, &RightPane::tabClosed, this, &SitePreview::noteClosed);
    connect(&pane, &RightPane::tabChanged, this, &SitePreview::noteSelection);
    connect(&pane, &RightPane::shownChanged, this, [this] {
        if (!m_pane.isShown())
            renewSiteVersion();
    });
    connect(&pane, &RightPane::chatTabsMoving, this, &SitePreview::renewSiteVersion);
    connect(&pane, &RightPane::openedEmpty, this, &SitePreview::reopen);
    connect(&pane, &RightPane::nothingRestored, this, &SitePreview::showChatSite);
    connect(&pane, &RightPane::previewLost, this, [this] {
        if (const std::optional<QString> entry = siteEntry())
            showSite(*entry, false);
    });
}

void SitePreview::follow(WebTab *tab)
{
    connect(tab, &WebTab::forwardPageWanted, this, [this, tab] { restorePage(tab); });
    connect(tab->page(), &TabPage::popup, this, [this, tab](const QUrl &url) {
        if (m_pane.shows(tab))
            openLinkedTab(url, tab);
    });
    connect(tab->page(), &TabPage::externalLinkPressed, this, [this, tab](const QUrl &url) {
        if (m_pane.shows(tab))
            tab->page()->site()->askToLeave(url);
    });
    connect(tab->page(), &TabPage::pageReady, this, &SitePreview::rememberPage);
}

void SitePreview::noteSelection()
{
    if (m_pane.tab() && !m_pane.tab()->site().isEmpty())
        m_lastLocalPreview = m_pane.tab();
    rememberPage();
}

void SitePreview::noteClosed(WebTab *closed)
{
    if (!closed->isProjectPreview())
        return;
    renewSiteVersion();
    const bool isAnswering = m_core.turn.isRunning() && !m_core.turn.inBackground();
    if (isAnswering && !m_pane.tabs().all().isEmpty() && !m_pane.tabs().first(&WebTab::isProjectPreview))
        m_dismissedPreviewRun = m_core.turn.run();
}

/// For a chat that has no tabs to come back.
void SitePreview::showChatSite()
{
    const ThreadInfo *chat = m_core.library.currentChat();
    if (!chat)
        return;
    const std::optional<QString> entry = siteEntry();
    if (!entry)
        return m_work.start(findMentionedSite());
    if (!ChatSite::matchesEntry(*entry, *chat))
        rememberSite(*entry, chat->id);
    showSite(*entry, true, m_core.library.currentChat()->previewPage);
}
